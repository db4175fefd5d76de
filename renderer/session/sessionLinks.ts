import { shallowRef } from 'vue'
import type { Router } from 'vue-router'
import type { RootState } from './RootState'
import type { LoginForm } from './signIn/api'

/** What this layer reads of the root state. */
export interface SessionState
  extends Pick<
    RootState,
    'userInfo' | 'config' | 'accessToken' | 'csrfToken' | 'ptoken' | 'ptokenCompareId' | 'isLogin' | 'sessionCount'
  > {
  ZoltraModule: { workspaceToken: string | null }
}

/** What this layer needs of the store. */
export interface SessionStore {
  readonly state: SessionState
  commit(path: 'SET_ISLOGIN', isLogin: boolean): void
  commit(path: 'SET_ACCESS_TOKEN', token: string): void
  dispatch(path: 'getConfig' | 'getCsrfToken' | 'getUserInfo' | 'renewSession'): Promise<unknown>
  dispatch(path: 'login', form: LoginForm): Promise<unknown>
  dispatch(path: 'tokenLogin', body: { token: string }): Promise<unknown>
}

/** An error answer that the client has no text for, as it goes to the error-reporting service. */
export interface FailureReport {
  url: string
  method: string
  status: number
  /** The answer's body as JSON text. */
  body: string
  tags: { message?: string; type?: number | string }
}

export interface SessionLinks {
  store: SessionStore
  router?: Pick<Router, 'push' | 'hasRoute'>
  /** Given by builds that have error reporting switched on. */
  reportFailure?: (report: FailureReport) => void
}

const SIGNED_OUT: SessionState = {
  userInfo: {},
  config: {},
  accessToken: '',
  csrfToken: '',
  ptoken: '',
  ptokenCompareId: '',
  isLogin: false,
  sessionCount: 0,
  ZoltraModule: { workspaceToken: null },
}

const links = shallowRef<SessionLinks>()

/**
 * Hands store and router to this layer. Both are built on it, so it cannot import them.
 * Returns the function that takes them away again.
 */
export function connectSession(given: SessionLinks): () => void {
  links.value = given
  return () => {
    links.value = undefined
  }
}

export function sessionLinks(): SessionLinks {
  if (!links.value) throw new Error('connectSession has not been called')
  return links.value
}

/** The root state, reactive. Until the store is connected nobody is signed in and nothing is configured. */
export function sessionState(): SessionState {
  return links.value?.store.state ?? SIGNED_OUT
}
