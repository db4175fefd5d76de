import { isPlainObject } from 'lodash-es'
import { env } from '@/base/env'
import { t } from '@/base/i18n'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { edition } from '@/session/edition'
import { failureMessage } from '@/session/errors/failureMessage'
import type { RootState } from '@/session/RootState'
import * as api from '@/session/signIn/api'
import { fieldGetters, fieldSetter } from './fieldAccess'
import type { ModuleContext } from './ModuleContext'

/** What the messaging service calls a user whose profile it has not handed over. */
const PLACEHOLDER_USER_NAME = '微信用户'

const LIST_MODULES = ['projectListModule', 'multiProjectListModule', 'repeatCheckModule'] as const

const state = (): RootState => ({
  userInfo: {},
  lastUserId: undefined,
  csrfToken: '',
  ptoken: '',
  ptokenCompareId: '',
  accessToken: '',
  config: {},
  isLogin: false,
  sessionCount: 0,
  fromRoute: {},
  isDemo: false,
  language: env('APP_LANGUAGE') ?? '',
})

const getters = {
  ...fieldGetters(state),
  isSambroSnapshotUser: ({ userInfo: { user_name, origin_id } }: RootState) =>
    user_name !== undefined && (user_name === PLACEHOLDER_USER_NAME || user_name === origin_id),
}

const set = fieldSetter<RootState>()

const mutations = {
  SET_USER_INFO: set('userInfo'),
  SET_LAST_USER_ID: set('lastUserId'),
  SET_CSRF_TOKEN: set('csrfToken'),
  SET_CONFIG: set('config'),
  SET_PTOKEN: set('ptoken'),
  SET_PTOKEN_COMPARE_ID: set('ptokenCompareId'),
  SET_ACCESS_TOKEN: set('accessToken'),
  SET_ISLOGIN(state: RootState, isLogin: boolean) {
    if (isLogin && !state.isLogin) state.sessionCount++
    state.isLogin = isLogin
  },
  SET_FROM_ROUTE: set('fromRoute'),
  SET_IS_DEMO: set('isDemo'),
}

type ListMutation =
  | `${(typeof LIST_MODULES)[number]}/SET_EXPAND_ROW_KEYS`
  | 'projectListModule/SET_COMPARE_CHECKED_FILES'
  | 'tasksModule/SET_EXPANDED_PROJECT'
type ModuleMutations = Record<ListMutation, (state: never, items: []) => void> &
  Record<'tasksModule/SET_CURRENT_TASK', (state: never, task: null) => void>
type Context = ModuleContext<RootState, typeof mutations & ModuleMutations>

interface OutsideCall {
  url: string
  data: object
}

const asError = (failure: unknown) => new Error(failureMessage(failure), { cause: failure })

async function signIn<Answer>({ commit }: Context, request: Promise<Answer>): Promise<Answer> {
  try {
    return await request
  } catch (failure) {
    commit('SET_ISLOGIN', false)
    throw asError(failure)
  }
}

/** The user menu asks for the record just before its sign-out is clicked: that answer must not sign anybody in. */
const userLoads = new LoadCounter()

function forgetOpenItems(commit: Context['commit']) {
  for (const list of LIST_MODULES) commit(`${list}/SET_EXPAND_ROW_KEYS`, [])
  commit('projectListModule/SET_COMPARE_CHECKED_FILES', [])
  commit('tasksModule/SET_EXPANDED_PROJECT', [])
  commit('tasksModule/SET_CURRENT_TASK', null)
  commit('SET_FROM_ROUTE', {})
}

/** Loads a page anew that turns out to be another user's by now: all that it holds is the former one's. */
function loadAnew(commit: Context['commit']) {
  commit('SET_ISLOGIN', false)
  location.reload()
}

async function getUserInfo({ state, commit }: Context, ...request: Parameters<typeof api.getUserInfo>) {
  await userLoads.load(null, api.getUserInfo(...request), ({ data: user }) => {
    const { id } = state.userInfo
    if (state.isLogin && id !== undefined && id !== user.id) return loadAnew(commit)
    if (user.id !== state.lastUserId) forgetOpenItems(commit)
    commit('SET_LAST_USER_ID', user.id)
    commit('SET_USER_INFO', user)
    commit('SET_ISLOGIN', true)
    commit('SET_CONFIG', { ...state.config, custom_system: user.custom_system ?? '' })
  })
}

const actions = {
  async getCsrfToken({ state, commit }: Context) {
    if (!state.config.enable_csrf_token) return
    const { data } = await api.getCsrfToken().catch((failure) => Promise.reject(asError(failure)))
    commit('SET_CSRF_TOKEN', data.csrf_token)
  },

  async getConfig({ commit }: Context, params?: Parameters<typeof api.fetchConfig>[0]) {
    const { data: config } = await api.fetchConfig(params)
    if (!isPlainObject(config)) throw new Error(t('网络错误'))
    if (edition() === 'QIRN' && config.dumarel) config.dumarel = location.origin
    commit('SET_CONFIG', config)
    return config
  },

  getUserInfo: (context: Context, params?: Parameters<typeof api.getUserInfo>[0]) => getUserInfo(context, params),

  /** For a page that opens without a session too. Rejects for a visitor who has none, and leaves them there. */
  findUserInfo: (context: Context) => getUserInfo(context, undefined, { isOptional: true }),

  /** Goes on in the session that another tab has opened, if it is the same user's. */
  async renewSession({ state, commit }: Context) {
    // The token first: one that is older than the answer can only be refused, never act for somebody else.
    const { data: token } = await api.getCsrfToken()
    // the visitor of a share link has no session, whoever is signed in elsewhere
    const isVisitor = state.userInfo.id === undefined && !state.ptoken
    const isSameUser = isVisitor || (await api.getUserInfo()).data.id === state.userInfo.id
    if (isSameUser) commit('SET_CSRF_TOKEN', token.csrf_token)
    else loadAnew(commit)
  },

  async login(context: Context, user: Parameters<typeof api.login>[0]) {
    const answer = await signIn(context, api.login(user))
    // whoever was signed in before
    context.commit('SET_USER_INFO', {})
    context.commit('SET_ISLOGIN', true)
    return answer
  },

  async loginByJwtToken(context: Context, token: string) {
    await signIn(context, api.loginByJwtToken(token))
  },

  async tokenLogin(context: Context, body: Parameters<typeof api.tokenLogin>[0]) {
    await api.tokenLogin(body)
    await getUserInfo(context)
  },

  async logout({ commit }: Context) {
    await api.logout()
    userLoads.reset()
    commit('SET_CSRF_TOKEN', '')
    commit('SET_USER_INFO', {})
    commit('SET_ISLOGIN', false)
    forgetOpenItems(commit)
  },

  async kelpraLogout({ commit }: Context, { url, data }: OutsideCall) {
    const answer = await api.kelpraLogout(url, data)
    commit('SET_ISLOGIN', false)
    return answer
  },

  tokenCheck: (_: Context, { url, data }: OutsideCall) => api.tokenCheck(url, data),
}

/** The session: the root of the store. */
export const rootModule = { state, getters, mutations, actions }
