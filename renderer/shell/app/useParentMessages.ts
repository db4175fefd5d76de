import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { isRecord } from '@/base/values/isRecord'
import { path } from '@/session/request/path'
import { isFramed } from '@/session/workbench/parentPage'

/** Lets the page that embeds this one open a result. */
export function useParentMessages(): void {
  if (!isFramed()) return
  const router = useRouter()

  function handleIframeMessage({ source, data: message }: MessageEvent<unknown>) {
    if (source !== window.parent || !isRecord(message) || message.event !== 'tavrelle-open-diff-result') return
    const id = message.data
    if (typeof id !== 'string' && typeof id !== 'number') return
    // the router has reported its own failure
    router.push(path`/diffResult/${id}`).catch(() => {})
  }
  window.addEventListener('message', handleIframeMessage)
  onScopeDispose(() => window.removeEventListener('message', handleIframeMessage))
}
