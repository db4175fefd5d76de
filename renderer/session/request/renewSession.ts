import { sessionLinks, sessionState } from '../sessionLinks'

/** In whose name a request goes out, in which of the page's sessions, and with which CSRF token. */
export interface Sender {
  user?: number
  session: number
  token: string
}

export function currentSender(): Sender {
  const { userInfo, sessionCount, csrfToken } = sessionState()
  return { user: userInfo.id, session: sessionCount, token: csrfToken }
}

/** Whether somebody has signed in since, be it the same user. */
export function hasSignedInSince({ session }: Sender): boolean {
  return sessionState().sessionCount > session
}

let renewal: Promise<unknown> | undefined

/**
 * Call it when the server has refused the sender's token: another tab has opened a new session since.
 * Resolves with whether the page now has that session's token and the sender is still its user. Rejects, on the way
 * to sign-in, when nobody is signed in.
 */
export async function renewSession({ user, token }: Sender): Promise<boolean> {
  // Requests that fail together share one renewal, and one that fails late finds it done.
  if (token === sessionState().csrfToken) {
    renewal ??= sessionLinks()
      .store.dispatch('renewSession')
      .finally(() => {
        renewal = undefined
      })
    await renewal
  }
  const { isLogin, userInfo } = sessionState()
  return isLogin && userInfo.id === user
}
