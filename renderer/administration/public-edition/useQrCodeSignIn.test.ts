/*
 * Drives the sign-in by QR code with a mocked `request` and fake timers, so that a minute passes
 * at once and the calls can be counted. `openPage` runs the composable in an effect scope of its
 * own and lets the first code and first check go through. Tests then change the `server` answers,
 * advance the clock with `pass`, and look at what was sent and how many timers remain.
 */
import { setBuildSettings } from '@tests/setBuildSettings'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { notification } from '@/base/notices/notification'
import { request } from '@/session/request/request'
import type { RequestOptions } from '@/session/request/types'
import { connectSession } from '@/session/sessionLinks'
import { leavePage } from '@/session/signIn/leavePage'
import { store } from '@/store/store'
import { useQrCodeSignIn } from './useQrCodeSignIn'

vi.mock('@/session/request/request')
vi.mock('@/session/signIn/leavePage')
vi.mock('@/base/notices/notification')

const CODE = '/subscribe-login-qrcode'
const CHECK = '/check-login'
/**
 * Two steps, so that the rejected promise comes into being only when the server is asked.
 */
const failWith = (message: string) => () => Promise.reject({ message })
/**
 * The async form also lets pending promises settle, so `pass(0)` is enough to flush requests that
 * need no time.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers()
  // Vitest runs the function returned here after each test.
  return () => vi.useRealTimers()
})

/** Opens the page against `server`, whose answers a test may change. Nobody scans unless it says so. */
async function openPage(answers: Record<string, () => unknown> = {}) {
  const sent: RequestOptions[] = []
  const to = (path: string) => sent.filter(({ url }) => url === path)
  const server: Record<string, (() => unknown) | undefined> = {
    // The request is recorded before it is answered, so the first code is "code 1" and the second
    // "code 2".
    [CODE]: () => ({ qrcode: 'picture', query_id: `code ${to(CODE).length}` }),
    [CHECK]: failWith('等待扫码'),
    ...answers,
  }
  // An address without an entry is answered with empty data, which is enough for the other calls
  // of a sign-in.
  vi.mocked(request).mockImplementation(async (options) => {
    sent.push(options)
    return { data: (await server[options.url]?.()) ?? {} }
  })
  onTestFinished(connectSession({ store }))
  store.commit('SET_CONFIG', { bondowner_state: 's', enable_csrf_token: true })

  const scope = effectScope()
  const onSignedIn = vi.fn()
  // Running inside the scope ties the composable's clean-up to it, so `leave` acts like closing
  // the page.
  const code = scope.run(() => useQrCodeSignIn(onSignedIn))
  if (!code) throw new Error('The scope has ended')
  code.checkLogin()
  await pass(0)
  return { code, server, sent, to, onSignedIn, leave: () => scope.stop() }
}

test('a code is asked about every two seconds for a minute, and then no more', async () => {
  const { code, to } = await openPage()
  expect(to(CODE)[0].params).toEqual({ app: 'tavrelle', state: 's' })
  // Checks go out at 0, 2, 4 and so on up to 58 seconds, which makes 30.
  await pass(59_999)
  expect([to(CHECK).length, code.isExpired, code.isLoading]).toEqual([30, false, false])
  // The minute's timer was set before that of the next check, so it fires first at 60 seconds and
  // cancels the check.
  await pass(1)
  expect([code.isExpired, vi.getTimerCount()]).toEqual([true, 0])
})

test('a refused account stops the checks; the next code has its full minute', async () => {
  const { code, server, to } = await openPage()
  // The first check has already failed as waiting. The second, after two seconds, meets the
  // refusal and is the last, hence two in 30 seconds.
  server[CHECK] = failWith('权限访问限制')
  await pass(30_000)
  expect(notification.error).toHaveBeenCalledExactlyOnceWith('该账号异常，无法正常登录')
  expect([to(CHECK).length, code.isExpired]).toEqual([2, true])

  server[CHECK] = failWith('等待扫码')
  await code.checkLogin()
  // The second code began at 30 seconds, so this passes the moment at which the first code's
  // minute would have ended. Its timer must be gone for the code to be still valid.
  await pass(59_000)
  expect(code.isExpired).toBe(false)
  expect(to(CHECK).at(-1)?.params).toEqual({ query_id: 'code 2' })
})

test('a failed code request offers the refresh', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { code } = await openPage({ [CODE]: failWith('网络错误') })
  expect([code.isExpired, code.isLoading]).toEqual([true, false])
})

test('a completion that fails half way is repeated from its start', async () => {
  const { server, sent, onSignedIn } = await openPage({ [CHECK]: () => ({}), '/user/info': failWith('网络错误') })
  expect(onSignedIn).not.toHaveBeenCalled()
  // Without an entry the call succeeds with empty data, so the next attempt can finish.
  server['/user/info'] = undefined
  await pass(2000)
  const attempt = [CHECK, '/csrf_token', '/user/service-agreement', '/user/info']
  // The second attempt starts again at the check and does not resume at the call that failed.
  expect(sent.map(({ url }) => url)).toEqual([CODE, ...attempt, ...attempt])
  expect([onSignedIn.mock.calls.length, vi.getTimerCount()]).toEqual([1, 0])
})

// A browser leaves for the address and doesn't complete the sign-in here; the desktop build
// ignores the address and completes it.
test.each([
  { build: 'browser', APP_IS_DESKTOP: '', leaves: [['https://next.example/']], completes: 0 },
  { build: 'desktop', APP_IS_DESKTOP: 'true', leaves: [], completes: 1 },
])('an address named by the server, in the $build build', async ({ APP_IS_DESKTOP, leaves, completes }) => {
  setBuildSettings({ APP_IS_DESKTOP })
  const { onSignedIn } = await openPage({ [CHECK]: () => ({ redirect_url: 'https://next.example/' }) })
  expect(vi.mocked(leavePage).mock.calls).toEqual(leaves)
  expect(onSignedIn).toHaveBeenCalledTimes(completes)
})

test.each([CODE, CHECK])('leaving the page while %s is under way leaves no timer behind', async (path) => {
  const slowly = () => new Promise((resolve) => setTimeout(resolve, 500)).then(failWith('等待扫码'))
  const slowCode = () => new Promise((resolve) => setTimeout(resolve, 500, { query_id: 'late' }))
  const { leave } = await openPage({ [path]: path === CODE ? slowCode : slowly })
  // The request is still open when the page is left. Its late answer arrives within the next 500
  // ms and must not start a new check or a minute's timer.
  leave()
  await pass(500)
  expect(vi.getTimerCount()).toBe(0)
})
