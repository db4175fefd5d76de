import { isEqual } from 'lodash-es'
import { onScopeDispose, watch } from 'vue'
import { EventBus, type LateFailure } from '@/base/EventBus'
import { notification } from '@/base/notices/notification'
import { useLifetime } from '@/base/timing/useLifetime'
import { store } from '@/store/store'

/** In session storage: the failures that a page hands to the next one in its tab. */
const UNREAD_KEY = 'tavrelle_unread_failures'

/**
 * Shows late failures to their user until they close them. One that is still open when they sign out or
 * the page goes, as when a lost session leads to a sign-in elsewhere, is shown again once they are back.
 */
export function useUnreadFailures(): void {
  const unread = new Set<LateFailure>(JSON.parse(sessionStorage.getItem(UNREAD_KEY) ?? '[]'))
  sessionStorage.removeItem(UNREAD_KEY)
  let until: AbortSignal

  function show(failure: LateFailure) {
    if (failure.userId !== store.state.userInfo.id) return
    const signal = until
    const onClose = () => signal.aborted || unread.delete(failure)
    // where it covers neither the user's menu nor the buttons of the list's rows
    const position = 'bottom-left'
    notification.lastingError(failure.message, { isKept: true, position, until: signal, onClose })
  }

  watch(
    () => store.state.userInfo.id,
    (_id, _before, onCleanup) => {
      const visit = new AbortController()
      onCleanup(() => visit.abort())
      until = visit.signal
      unread.forEach(show)
    },
    { immediate: true },
  )

  const handOver = () => unread.size > 0 && sessionStorage.setItem(UNREAD_KEY, JSON.stringify([...unread]))
  window.addEventListener('pagehide', handOver, { signal: useLifetime() })

  function add(failure: LateFailure) {
    // once is enough, where several changes of one comparison fail together
    if ([...unread].some((known) => isEqual(known, failure))) return
    unread.add(failure)
    show(failure)
  }
  onScopeDispose(EventBus.on('late-failure', add))
}
