import { reactive } from 'vue'
import type { SessionLinks, SessionState } from '@/session/sessionLinks'
import { connectSession, sessionState } from '@/session/sessionLinks'

/** Gives the session layer a bare root state in place of the store. Actions are noted in `dispatched` and succeed. */
export function connectTestSession(given: Partial<SessionState> = {}, links: Omit<SessionLinks, 'store'> = {}) {
  const state = reactive({ ...structuredClone(SIGNED_OUT), isLogin: true, ...given })
  const dispatched: unknown[][] = []
  const store = {
    state,
    commit(path: string, value: unknown) {
      Object.assign(state, { [path === 'SET_ISLOGIN' ? 'isLogin' : 'accessToken']: value })
    },
    async dispatch(...action: unknown[]) {
      dispatched.push(action)
      return null
    },
  }
  return { state, store, dispatched, disconnect: connectSession({ store, ...links }) }
}

const SIGNED_OUT = sessionState()
