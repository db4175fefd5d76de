import type { RouteLocationNormalized } from 'vue-router'
import type { ServerConfig } from './protocol/ServerConfig'
import type { UserInfoRecord } from './protocol/UserInfoRecord'

/** The session, held at the root of the store. */
export interface RootState {
  userInfo: UserInfoRecord
  /** Whose open lists and tasks the store holds. It outlives the session: whoever signs in again finds them open. */
  lastUserId?: number
  csrfToken: string
  /** The token of a result that was opened by a p-token link. */
  ptoken: string
  ptokenCompareId: string
  /** A bearer token that the page's address brought. */
  accessToken: string
  config: ServerConfig
  /** A session is open, or a share, demo or p-token page is shown without one. */
  isLogin: boolean
  /** How many sessions this page has had. What answers a request of an earlier one is not the user's business. */
  sessionCount: number
  /** The route from which the current result page was opened; empty when there is none. */
  fromRoute: Partial<RouteLocationNormalized>
  isDemo: boolean
  language: string
}
