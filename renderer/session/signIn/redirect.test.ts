import { connectTestSession } from '@tests/session/connectTestSession'
import { stubLocation } from '@tests/session/stubLocation'
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import type { Edition } from '../edition'
import type { ServerConfig } from '../protocol/ServerConfig'
import { responseErrorInterceptor } from '../request/responseErrorInterceptor'
import { responseInterceptor } from '../request/responseInterceptor'
import { redirectLogin, redirectLogout } from './redirect'

const PAGE = 'https://app.test/t/#/projectList?page=2'
const BACK = 'redirect=%2FprojectList%3Fpage%3D2'
const PORTAL = { dumarel: 'https://portal.test/', custom_system: 'c s' }
const PORTAL_QUERY = `?auto_jump=true&sys=tavrelle&origin=${encodeURIComponent(PAGE)}&custom_system=c+s`
const OWN_PAGES = { dumarel_login_path: 'https://in.test/', logout_redirection_url: 'https://out.test/' }
const FORM = '/account-login'
const KELPRA = { login_page_url: 'https://k.test/', guid: 'g', redirect: 'r' }

const settled = () => new Promise((resolve) => setImmediate(resolve))

function openPage(edition: Edition, config: ServerConfig = {}, page = PAGE) {
  setBuildSettings({ APP_DIST: edition })
  const location = stubLocation(page)
  vi.stubGlobal('sessionStorage', { getItem: () => null })
  const routes = [
    { path: '/login', name: 'login', component: {} },
    { path: '/account-login', name: 'accountLogin', component: {} },
    { path: '/:rest(.*)', component: {} },
  ]
  const router = createRouter({ history: createMemoryHistory(), routes })
  /** The outside address or the route that the page went to; "stays" for neither. */
  async function destination() {
    await settled()
    if (location.href !== page) return location.href
    const { fullPath } = router.currentRoute.value
    return fullPath === '/' ? 'stays' : fullPath
  }
  return { ...connectTestSession({ config }, { router }), destination }
}

function refuse(status: number, data: object) {
  return responseErrorInterceptor({ response: { status, data, headers: {}, config: { url: '/compares' } } }).catch(
    () => {},
  )
}

test.each<[Edition, ServerConfig, signIn: string, signOut: string, page?: string]>([
  ['SAMBRO', { ...PORTAL, ...OWN_PAGES }, '/login?redirect=/projectList?page=2', '/login'],
  ['KELPRA', KELPRA, 'https://k.test/?guid=g&redirect=r', 'https://k.test/?guid=g&redirect=r'],
  ['KELPRA', PORTAL, `${FORM}?redirect=/projectList?page=2`, FORM],
  ['GRONVA', PORTAL, `https://portal.test/${PORTAL_QUERY}`, 'https://portal.test/?custom_system=c+s'],
  ['GRONVA', PORTAL, 'http://10.0.0.1:81/brisvane', 'http://10.0.0.1:81/brisvane', 'http://10.0.0.1:81/#/a'],
  [
    'GRONVA',
    { erp_login_page: '/erp' },
    '/erp?redirect=https://a.test/#/a?from',
    '/erp?redirect=https://a.test/#/a?from',
    'https://a.test/#/a?from',
  ],
  ['GRONVA', OWN_PAGES, `${FORM}?redirect=/projectList?page=2`, FORM],
  ['MUROV', OWN_PAGES, 'https://in.test/', 'https://out.test/'],
  ['MUROV', PORTAL, `${FORM}?redirect=/projectList?page=2`, FORM],
  ['RUMIK', { dumarel_login_path: 'https://in.test/', dumarel_subpath: '' }, 'https://in.test/', 'https://app.test/'],
  ['RUMIK', {}, `${FORM}?redirect=/projectList?page=2`, FORM],
  ['ORBEL', OWN_PAGES, `https://in.test/?${BACK}`, 'https://out.test/'],
  ['ORBEL', { logout_redirection_url: 'https://out.test/' }, `https://out.test/?${BACK}`, 'https://out.test/'],
  ['ORBEL', { ...OWN_PAGES, ...PORTAL }, `https://in.test/${PORTAL_QUERY}`, 'https://out.test/?custom_system=c+s'],
  ['ORBEL', {}, '/login?redirect=/projectList?page=2', '/login'],
])('%s with %j signs in at %s and out at %s', async (edition, config, signIn, signOut, page) => {
  for (const [leave, expected] of [
    [redirectLogin, signIn],
    [redirectLogout, signOut],
  ] as const) {
    const { state, destination } = openPage(edition, config, page)
    leave()
    expect(await destination()).toBe(expected)
    expect(state.isLogin).toBe(false)
  }
})

test.each<[Edition, ServerConfig, status: number, body: object, destination: string, page?: string]>([
  ['ORBEL', PORTAL, 403, { type: 2 }, 'https://portal.test/?auto_jump=true&sys=tavrelle&custom_system=c+s'],
  ['ORBEL', { sso_enabled: true, ...PORTAL }, 401, { message: 'https://sso.test/' }, 'https://sso.test/'],
  ['FARNEK', {}, 403, {}, '/login?redirect=/projectList?page=2'],
  ['YARDO-PEM', PORTAL, 403, {}, 'stays'],
  ['SAMBRO', {}, 401, { type: 103 }, 'stays', 'https://app.test/#/account-login?redirect=/a'],
  ['ORBEL', PORTAL, 401, { type: 103 }, 'stays', 'https://app.test/#/login'],
])('%s with %j, refused with %i %j: %s', async (edition, config, status, body, expected, page) => {
  const { destination } = openPage(edition, config, page)
  await refuse(status, body)
  expect(await destination()).toBe(expected)
})

test('a script is never taken for a sign-on address', async () => {
  const { destination } = openPage('ORBEL', { sso_enabled: true })
  vi.stubGlobal('console', { error() {} })
  await refuse(401, { message: ' JavaScript:alert(1)' })
  expect(await destination()).toBe('stays')
})

test('MIRATOL leaves signing out to the page around it, if there is one', async () => {
  const { destination } = openPage('MIRATOL')
  const postMessage = vi.fn()
  vi.stubGlobal('window', { top: { postMessage }, parent: {} })
  redirectLogout()
  expect(await destination()).toBe('stays')
  expect(postMessage).toHaveBeenCalledWith({ from: 'tavrelle', event: 'logout', data: {} }, '*')

  const window = { parent: {} }
  vi.stubGlobal('window', Object.assign(window, { parent: window }))
  redirectLogout()
  expect(await destination()).toBe(FORM)
})

test('KELPRA exchanges its token once, also when the exchange is itself refused', async () => {
  const { store, dispatched, destination } = openPage('KELPRA', KELPRA)
  vi.stubGlobal('sessionStorage', { getItem: () => 't1' })
  vi.stubGlobal('console', { error() {} })
  const refused = vi.spyOn(store, 'dispatch').mockImplementationOnce(async () => {
    await refuse(401, {})
    throw { message: 'refused' }
  })
  redirectLogin()
  expect(await destination()).toBe(`${FORM}?redirect=/projectList?page=2`)
  expect(refused).toHaveBeenCalledOnce()

  redirectLogin()
  expect(await destination()).toBe('/')
  expect(dispatched).toEqual([['tokenLogin', { token: 't1' }]])
})

test("GRONVA takes its gateway's page for an expired session, and no document that comes as HTML", async () => {
  const { state, destination } = openPage('GRONVA', { eip_login_url: 'https://eip.test/' })
  const headers = { 'content-type': 'text/html; charset=utf-8' }
  const [data, config] = [new Uint8Array([1]), { url: '/document', responseType: 'arraybuffer' } as const]
  expect(await responseInterceptor({ status: 200, headers, data, config })).toEqual(data)
  const refused = responseInterceptor({ status: 200, headers, data: '', config: { url: '/compares/1' } })
  await expect(refused).rejects.toMatchObject({ message: '会话已过期，请重新登录' })
  expect([await destination(), state.isLogin]).toEqual(['https://eip.test/', false])
})
