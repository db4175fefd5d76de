/*
 * Drives the assembled store through its commits, dispatches and getters, with scripted answers in
 * place of the service. Each test that runs code makes a store of its own with createAppStore, so
 * no state passes from one to the next. A call listed in scriptRequests is answered at once; one
 * left out stays open until the test settles it through last, which lets a test choose the moment
 * an answer or a failure arrives. The first test is for the type checker alone.
 */
import { scriptRequests } from '@tests/harness/scriptRequests'
import { setBuildSettings } from '@tests/setBuildSettings'
import { afterEach, expect, expectTypeOf, test, vi } from 'vitest'
import type { SessionStore } from '@/session/sessionLinks'
import type { DiffItem } from './formatDiff'
import { type AppStore, createAppStore } from './store'

// Vitest hoists this call above the imports, so the store's modules get the mocked request
// although they are imported further up.
vi.mock('@/session/request/request')
// The portal cases replace location; without this the replaced page address would stay for the
// tests after them.
afterEach(() => vi.unstubAllGlobals())

test('a wrong path or payload does not compile', () => {
  // Checked by the compiler and never called.
  expectTypeOf((store: AppStore, mode: 'pdf' | 'html' | 'multi') => {
    // The path's type is a union of three paths, so this compiles only while the PDF, HTML and
    // multi modules all have the mutation.
    store.commit(`${mode}DiffResultModule/SET_DIFF_FILTERS`, { category: 'diff' })
    // @ts-expect-error no such mutation
    store.commit('shareModule/SET_SHARED_KEY', 'k')
    // @ts-expect-error a module's mutation needs its module's name
    store.commit('SET_SHARE_KEY', 'k')
    // @ts-expect-error wrong payload
    store.commit('shareModule/SET_SHARE_KEY', 1)
    // @ts-expect-error missing payload
    store.commit('SET_ISLOGIN')
    // @ts-expect-error a reset takes no payload
    store.commit('pdfDiffResultModule/RESET_DIFF_RESULT', true)
    // @ts-expect-error an action is no mutation
    store.commit('shareModule/setSharePassword', 'p')
    // @ts-expect-error this module takes a record where the HTML one takes the id
    store.dispatch('pdfDiffResultModule/getDiffResult', 12)
    // @ts-expect-error no such getter
    store.getters['pdfDiffResultModule/diffResults']
    // @ts-expect-error state changes through mutations
    store.state.shareModule.shareKey = 'k'

    // An exact match: a mutable array or a getter typed any would fail here, where plain
    // assignability would let them through.
    expectTypeOf(store.getters['pdfDiffResultModule/diffResult']).toEqualTypeOf<readonly DiffItem[]>()
    // Dispatch unwraps what the action returns before wrapping it again, so an async action gives
    // one promise and not a nested one.
    expectTypeOf(store.dispatch('uploadFilesModule/getUploadIds')).toEqualTypeOf<Promise<number[]>>()
    // Keeps the full store assignable to the narrower view of it that the session code declares.
    return store satisfies SessionStore
  }).toBeFunction()
})

test('the CSRF token is fetched only when the configuration asks for it', async () => {
  const { sent } = scriptRequests({ 'GET /csrf_token': { data: { csrf_token: 'c1' } } })
  const store = createAppStore()
  await store.dispatch('getCsrfToken')
  // The initial configuration does not ask for a token, so the action ends without a request.
  expect(sent).toEqual([])

  store.commit('SET_CONFIG', { enable_csrf_token: true })
  await store.dispatch('getCsrfToken')
  expect(store.getters.csrfToken).toBe('c1')
})

test.each([
  { edition: 'QIRN', given: 'https://portal.example', kept: 'https://page.example' },
  { edition: 'QIRN', given: '', kept: '' },
  { edition: 'SAMBRO', given: 'https://portal.example', kept: 'https://portal.example' },
])('in $edition the portal "$given" becomes "$kept"', async ({ edition, given, kept }) => {
  setBuildSettings({ APP_DIST: edition })
  // A URL object has the origin that is needed of location. The path /tavrelle/ is there to show
  // that only the origin ends up in the portal.
  vi.stubGlobal('location', new URL('https://page.example/tavrelle/'))
  scriptRequests({ 'GET /config': { data: { dumarel: given } } })
  const store = createAppStore()
  await store.dispatch('getConfig')
  expect(store.state.config.dumarel).toBe(kept)
})

test('signing in and out changes the session and keeps the configuration', async () => {
  // The logout is not scripted, so that the test can first refuse it and then let it through.
  const { last } = scriptRequests({ 'POST /token-login': {}, 'GET /user/info': { data: { id: 1 } } })
  const store = createAppStore()
  store.commit('SET_CONFIG', { tasks: true, custom_system: 'of the server' })
  store.commit('SET_CSRF_TOKEN', 'c1')
  store.commit('repeatCheckModule/SET_EXPAND_ROW_KEYS', [3])
  await store.dispatch('tokenLogin', { token: 't' })
  const signedIn = { isLogin: true, userInfo: { id: 1 }, csrfToken: 'c1', config: { tasks: true, custom_system: '' } }
  expect(store.state).toMatchObject(signedIn)

  // The expectation is attached before the request fails, so the rejection has a handler by the
  // time it happens.
  const refused = expect(store.dispatch('logout')).rejects.toEqual({ message: '网络错误' })
  await last('POST /logout').fail({ message: '网络错误' })
  await refused
  // A refused logout must leave the user, the token and the configuration as they were.
  expect(store.state).toMatchObject(signedIn)

  store.dispatch('logout')
  await last('POST /logout').answer()
  expect(store.state).toMatchObject({ isLogin: false, csrfToken: '', config: { tasks: true } })
  // Compared with toEqual because toMatchObject would accept any user record for an empty object.
  expect([store.state.userInfo, store.state.repeatCheckModule.expandRowKeys]).toEqual([{}, []])
})

test.each([
  { user: 'the same', id: 1, openTask: 7, wayBack: '/repeatCheck?page=2' },
  { user: 'another', id: 2, openTask: undefined, wayBack: undefined },
])(
  'after a lost session, $user user finds the open task: $openTask, and the way back: $wayBack',
  async ({ id, openTask, wayBack }) => {
    // The first user record has id 1 and the second the id of the case. The sign-in's own answer
    // is empty, so who came back is known only from that second record.
    const users = [1, id]
    scriptRequests({ 'GET /user/info': () => ({ data: { id: users.shift() } }), 'POST /login': {} })
    const store = createAppStore()
    await store.dispatch('getUserInfo')
    store.commit('tasksModule/SET_CURRENT_TASK', { id: 7, run_name: '审批', created_utc: 0 })
    store.commit('SET_FROM_ROUTE', { fullPath: '/repeatCheck?page=2' })
    // Only the flag falls, as no logout is dispatched; the task and the route stay until the next
    // user is known.
    store.commit('SET_ISLOGIN', false)
    await store.dispatch('login', { name: 'li', password: 'x' })
    await store.dispatch('getUserInfo')
    expect([store.state.tasksModule.currentTask?.id, store.state.fromRoute.fullPath]).toEqual([openTask, wayBack])
  },
)

test('a user record that arrives after the sign-out signs nobody in', async () => {
  const { last } = scriptRequests({ 'POST /logout': {} })
  const store = createAppStore()
  // Not awaited, since the answer is held back until the logout is done.
  store.dispatch('getUserInfo')
  await store.dispatch('logout')
  await last('GET /user/info').answer({ data: { id: 1 } })
  expect([store.state.isLogin, store.state.userInfo]).toEqual([false, {}])
})

test('a refused sign-in clears the flag and keeps its message', async () => {
  const { last } = scriptRequests()
  const store = createAppStore()
  // Raised first, so that the false at the end comes from the refusal and not from the initial
  // state.
  store.commit('SET_ISLOGIN', true)
  const refused = expect(store.dispatch('login', { name: 'li', password: 'x' })).rejects.toThrow('用户名或密码错误')
  await last('POST /login').fail({ message: '用户名或密码错误' })
  await refused
  expect(store.state.isLogin).toBe(false)
})

// A name counts as lacking when it is the general 微信用户 or repeats the origin_id. In the last case
// both fields are undefined and therefore equal, yet the result must be false.
test.each([
  { user: { user_name: '微信用户', origin_id: 'u1' }, isSnapshot: true },
  { user: { user_name: 'u1', origin_id: 'u1' }, isSnapshot: true },
  { user: { user_name: '李', origin_id: 'u1' }, isSnapshot: false },
  { user: {}, isSnapshot: false },
])('$user still lacks a profile name: $isSnapshot', ({ user, isSnapshot }) => {
  const store = createAppStore()
  store.commit('SET_USER_INFO', user)
  expect(store.getters.isSambroSnapshotUser).toBe(isSnapshot)
})
