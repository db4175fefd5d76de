import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { fetchLoginUrl, getCrmLoginUrl } from '@/session/signIn/api'
import { store } from '@/store/store'
import { useCrmLogin } from './useCrmLogin'

vi.mock('@/session/signIn/api')

const CRM_ADDRESS = { status: 'ok', data: { url: 'https://crm/api/v1/sso?to=/api/v1/x' } } as const

test('a sign-on without an answer is tried again, and takes no open window away; a refused one does, and is the last', async () => {
  vi.useFakeTimers()
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    vi.useRealTimers()
  })
  const crm = scope.run(useCrmLogin)
  vi.mocked(getCrmLoginUrl).mockRejectedValueOnce({ message: '网络错误' }).mockResolvedValue(CRM_ADDRESS)
  vi.mocked(fetchLoginUrl).mockResolvedValueOnce(new Response())

  store.commit('SET_ISLOGIN', true)
  store.commit('SET_USER_INFO', { id: 1 })
  await vi.advanceTimersByTimeAsync(0)
  expect([crm?.hasSettled.value, crm?.isCrmLogin.value]).toEqual([true, false])
  await vi.advanceTimersByTimeAsync(5000)
  expect(crm?.isCrmLogin.value).toBe(true)
  expect(fetchLoginUrl).toHaveBeenCalledExactlyOnceWith('sso?to=/api/v1/x', expect.anything())

  vi.mocked(fetchLoginUrl).mockResolvedValueOnce(new Response(null, { status: 503 }))
  await expect(crm?.crmLogin()).rejects.toThrow('503')
  expect(crm?.isCrmLogin.value).toBe(true)
  vi.mocked(fetchLoginUrl).mockResolvedValue(new Response(null, { status: 403 }))
  await expect(crm?.crmLogin()).rejects.toThrow('403')
  expect(crm?.isCrmLogin.value).toBe(false)

  // as for a user who came with an access token alone
  vi.mocked(fetchLoginUrl).mockClear()
  store.commit('SET_ISLOGIN', false)
  await vi.advanceTimersByTimeAsync(0)
  store.commit('SET_ISLOGIN', true)
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(fetchLoginUrl).toHaveBeenCalledOnce()
})
