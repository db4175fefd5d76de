import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { EventBus } from '@/base/EventBus'
import { useLifetime } from '@/base/timing/useLifetime'
import { isRecord } from '@/base/values/isRecord'
import { path } from '@/session/request/path'
import { isFramed } from '@/session/workbench/parentPage'

/** Lets the page that embeds this one open a result, also one that its user has left by "back". */
export function useParentMessages(): void {
  if (!isFramed()) return
  const router = useRouter()
  const signal = useLifetime()

  let leftAt = 0
  onScopeDispose(
    EventBus.on('result-left', () => {
      leftAt = performance.now()
    }),
  )
  /** The router does nothing for an address that it has already, so the emptied result is told to load again. */
  const reopen = () => EventBus.emit('result-outdated', leftAt)

  function handleIframeMessage({ source, data: message }: MessageEvent<unknown>) {
    if (source !== window.parent || !isRecord(message) || message.event !== 'tavrelle-open-diff-result') return
    const id = message.data
    if (typeof id !== 'string' && typeof id !== 'number') return
    // the router has reported its own failure
    router.push(path`/diffResult/${id}`).catch(() => {})
  }
  window.addEventListener('message', handleIframeMessage, { signal })
  // The parent may as well set the frame's address. Another screen, or another result, has taken its place by then.
  onScopeDispose(router.afterEach(() => void setTimeout(reopen)))
}
