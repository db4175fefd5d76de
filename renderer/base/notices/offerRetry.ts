import { h } from 'vue'
import { t } from '../i18n'
import { showToast } from './showToast'

/** What is missing from the page, each by the function that tries to fetch it again. */
const missing = new Set<() => void>()
let notice: AbortController | undefined

/**
 * Tells the user that a part of the page could not be fetched, until the returned function is called. They can try
 * again, or load the page anew: after a new release, the files that an older page asks for may be gone for good.
 */
export function offerRetry(retry: () => void): () => void {
  missing.add(retry)
  notice ??= showNotice()
  return () => {
    missing.delete(retry)
    if (missing.size > 0) return
    notice?.abort()
    notice = undefined
  }
}

function showNotice(): AbortController {
  const lifetime = new AbortController()
  const button = (label: string, onClick: () => void) =>
    h('button', { type: 'button', class: 'link-button', onClick }, label)
  const retryAll = () => [...missing].forEach((retry) => void retry())
  showToast({
    type: 'error',
    title: t('网络错误'),
    message: () => h('span', [button(t('重试'), retryAll), ' · ', button(t('刷新'), () => location.reload())]),
    duration: 0,
    showClose: false,
    isKept: true,
    position: 'bottom-left',
    until: lifetime.signal,
  })
  return lifetime
}
