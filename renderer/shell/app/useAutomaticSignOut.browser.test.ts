import { setBuildSettings } from '@tests/setBuildSettings'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { connectSession } from '@/session/sessionLinks'
import { store } from '@/store/store'
import { checkAutoLogout } from '../start/checkAutoLogout'
import { useAutomaticSignOut } from './useAutomaticSignOut'

const HOUR = 3600_000

beforeEach(() => {
  vi.useFakeTimers()
  return () => {
    localStorage.clear()
    vi.useRealTimers()
    vi.restoreAllMocks()
  }
})

function signInTo(APP_DIST: string) {
  setBuildSettings({ APP_DIST })
  store.commit('SET_ISLOGIN', true)
  store.commit('SET_CONFIG', { dumarel_user_info_path: '/portal/user' })
  const dispatch = vi.spyOn(store, 'dispatch').mockResolvedValue(undefined)
  const scope = effectScope()
  scope.run(useAutomaticSignOut)
  for (const end of [connectSession({ store }), checkAutoLogout(), () => scope.stop()]) onTestFinished(end)
  return dispatch
}

test.each([
  { edition: 'MUROV', calls: [['logout']] },
  { edition: 'SAMBRO', calls: [] },
])('four hours without a click in $edition; typing is no activity', async ({ edition, calls }) => {
  const dispatch = signInTo(edition)
  await vi.advanceTimersByTimeAsync(3 * HOUR)
  document.body.click()
  await vi.advanceTimersByTimeAsync(3 * HOUR)
  document.body.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true }))
  expect(dispatch).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(HOUR)
  expect(dispatch.mock.calls).toEqual(calls)
  expect(store.state.isLogin).toBe(calls.length === 0)
})

function signInAgain() {
  store.commit('SET_ISLOGIN', false)
  store.commit('SET_ISLOGIN', true)
}

test.each([
  { act: 'clicks', inAnother: () => document.body.click() },
  { act: 'signs in', inAnother: signInAgain },
])('a window that was left open signs nobody out who $act in another one', async ({ inAnother }) => {
  const clicks = vi.spyOn(window, 'addEventListener').mockReturnValue(undefined)
  const signIns = vi.spyOn(store, 'watch').mockReturnValue(() => {})
  const dispatch = signInTo('MUROV')
  clicks.mockRestore()
  signIns.mockRestore()
  onTestFinished(checkAutoLogout())
  await vi.advanceTimersByTimeAsync(3 * HOUR)
  inAnother()
  await vi.advanceTimersByTimeAsync(3 * HOUR)
  expect(dispatch).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(HOUR)
  expect(dispatch).toHaveBeenCalledWith('logout')
})

test("PELLIM follows the portal's 401, and none of its other troubles", async () => {
  const fetch = vi
    .spyOn(window, 'fetch')
    .mockRejectedValueOnce(new TypeError('offline'))
    .mockResolvedValueOnce(new Response(null, { status: 500 }))
    .mockResolvedValue(new Response(null, { status: 401 }))
  const dispatch = signInTo('PELLIM')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(store.state.isLogin).toBe(true)
  await vi.advanceTimersByTimeAsync(60_000)
  expect([fetch.mock.calls.length, dispatch.mock.calls, store.state.isLogin]).toEqual([3, [['logout']], false])
})
