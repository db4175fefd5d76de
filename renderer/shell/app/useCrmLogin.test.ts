import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { fetchLoginUrl, getCrmLoginUrl } from '@/session/signIn/api'
import { store } from '@/store/store'
import { useCrmLogin } from './useCrmLogin'

vi.mock('@/session/signIn/api')

test('the sign-on follows the session, and a refused one rejects', async () => {
  vi.mocked(getCrmLoginUrl).mockResolvedValue({ status: 'ok', data: { url: 'https://crm/api/v1/sso?to=/api/v1/x' } })
  vi.mocked(fetchLoginUrl).mockResolvedValueOnce(new Response())
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const crm = scope.run(useCrmLogin)

  store.commit('SET_ISLOGIN', true)
  store.commit('SET_USER_INFO', { id: 1 })
  await expect.poll(() => crm?.isCrmLogin.value).toBe(true)
  expect(fetchLoginUrl).toHaveBeenCalledExactlyOnceWith('sso?to=/api/v1/x')

  vi.mocked(fetchLoginUrl).mockResolvedValueOnce(new Response(null, { status: 403 }))
  await expect(crm?.crmLogin()).rejects.toThrow('403')
  expect(crm?.isCrmLogin.value).toBe(false)
})
