import { EventBus } from '@/base/EventBus'
import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { sessionState } from '../sessionLinks'
import { isStillUser } from './isStillUser'
import { showFailure } from './showFailure'

interface Undertaking {
  /** Names what is missing. */
  describe(failure: unknown): string | Promise<string>
  /** Whether the user still sees the place where it has failed and can be tried again. A passing toast will do then. */
  canRetry?(): boolean
  success?: string
}

/**
 * Waits for a change whose user may go on meanwhile, and tells them how it ended, wherever they are: what is missing
 * stays on the screen until they have read it. Nobody else hears of it. True when the change was made.
 */
export async function seeThrough(change: Promise<unknown>, undertaking: Undertaking): Promise<boolean> {
  const { describe, canRetry, success } = undertaking
  const userId = sessionState().userInfo.id
  const isUserHere = () => sessionState().isLogin && isStillUser(userId)
  const settled = new AbortController()
  try {
    await Promise.race([change, leaving(settled.signal)])
    if (success && isUserHere()) notification.success(success)
    return true
  } catch (failure) {
    if (canRetry?.() && isUserHere()) {
      showFailure(failure)
      return false
    }
    const message = await describe(isUserHere() ? failure : new Error(t('会话已过期，请重新登录')))
    EventBus.emit('late-failure', { message, userId: userId ?? sessionState().userInfo.id })
    return false
  } finally {
    settled.abort()
  }
}

/**
 * Asks a user who reloads or closes the page, which would break the change off. Rejects when the page begins to leave
 * because its session has ended, as for a sign-in at the customer's site.
 */
function leaving(signal: AbortSignal): Promise<never> {
  return new Promise((_, reject) => {
    const judge = (event: BeforeUnloadEvent) => (sessionState().isLogin ? event.preventDefault() : reject())
    window.addEventListener('beforeunload', judge, { signal })
  })
}
