import { notification } from '@/base/notices/notification'
import { useLifetime } from '@/base/timing/useLifetime'

/** In session storage: the messages that a page hands to the next one in its tab. */
const UNREAD_KEY = 'tavrelle_unread_failures'

/**
 * Gives the function that shows a failure until the user closes it. One that is still open when the page goes, as when
 * a lost session leads to a sign-in elsewhere, is shown again by the next page.
 */
export function useUnreadFailures(): (message: string) => void {
  const unread = new Set<string>()
  const lifetime = useLifetime()

  function showUntilRead(message: string) {
    unread.add(message)
    notification.lastingError(message, { isKept: true, onClose: () => unread.delete(message) })
  }

  const left: string[] = JSON.parse(sessionStorage.getItem(UNREAD_KEY) ?? '[]')
  sessionStorage.removeItem(UNREAD_KEY)
  for (const message of left) showUntilRead(message)

  const handOver = () => unread.size > 0 && sessionStorage.setItem(UNREAD_KEY, JSON.stringify([...unread]))
  window.addEventListener('pagehide', handOver, { signal: lifetime })
  return showUntilRead
}
