import { stubLocation } from '@tests/session/stubLocation'
import { expect, onTestFinished, test, vi } from 'vitest'
import { application } from './application'
import { installWorkbench } from './installWorkbench'
import { getZoltraWorkspaceToken } from './workspaceToken'

interface Setting {
  query?: string
  framed?: boolean
  stored?: Record<string, string>
  /** The objects that a desktop host can bind. */
  host?: Record<string, object>
}

function openPage({ query = '', framed, stored = {}, host }: Setting = {}) {
  stubLocation(`https://app.test/#/list?${query}`)
  const postMessage = vi.fn()
  const page = Object.assign(new EventTarget(), { postMessage, parent: {} })
  page.parent = framed ? { postMessage } : page
  if (host) {
    const BindObjectAsync = async (name: string) => Object.assign(page, { [name]: host[name] })
    Object.assign(page, { CefSharp: { BindObjectAsync, RemoveObjectFromCache() {} } })
  }
  const storage = new Map(Object.entries(stored))
  vi.stubGlobal('window', page)
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: storage.set.bind(storage),
    removeItem: storage.delete.bind(storage),
  })
  onTestFinished(installWorkbench())

  function parentSays(type: string, date: unknown, source = page.parent) {
    page.dispatchEvent(Object.assign(new Event('message'), { source, data: { type, date } }))
  }
  return { storage, parentSays, posted: () => postMessage.mock.calls.map(([message]) => message) }
}

test('outside any workbench every call has its fallback', async () => {
  openPage({ stored: { token: 't' } })
  expect(await application.getLoginInfo()).toMatchObject({ version: 'V2-UnSafe', clientId: 'vurovod-3065314' })
  expect(await getZoltraWorkspaceToken()).toBeUndefined()
  expect(await application.isTessmoor()).toBe(false)
  expect(await application.openMenu('s', 'm')).toEqual({ code: '002', message: '菜单无法在浏览器中打开' })
  expect(await application.getCurrentUserToken()).toEqual([])
  expect([await application.getDpiScale(), await application.getIPAddress()]).toEqual([1, ''])
})

test("the address's token beats the stored one, and a workspace address without a parent does not wait", async () => {
  openPage({ query: 'isWorkspaceWeb=1&wsToken=fresh', stored: { orvik2022Token: 'old' } })
  expect(await getZoltraWorkspaceToken()).toBe('fresh')
})

test('a workspace page asks its parent for the sign-in once, and believes nobody else', async () => {
  const { parentSays, posted, storage } = openPage({ framed: true, query: 'isWorkspaceWeb=0' })
  const token = getZoltraWorkspaceToken()
  const [{ type, date }] = posted()
  expect(type).toBe('getLoginInfo')

  parentSays('setLoginInfo', { ...date, 'User-Token': 'forged' }, {})
  parentSays('setLoginInfo', { paddingKey: 'other', 'User-Token': 'unasked' })
  expect(storage.get('ws-user-token')).toBe('unasked')
  parentSays('setLoginInfo', { ...date, 'User-Token': 'w1', USER_NAME: '李' })
  expect(await token).toBe('w1')

  expect(await application.getLoginInfo()).toMatchObject({ orvik2022Token: 'w1', userName: '李' })
  expect(posted()).toHaveLength(1)

  await application.showLogin()
  expect(storage.has('ws-user-token')).toBe(false)
  expect(posted().at(-1)).toEqual({ 'ws-token-expired': true })
})

test("the parent's answers reach the calls that wait for them", async () => {
  const { parentSays, posted } = openPage({ framed: true, query: 'isAggregation=1' })
  const answers = [application.openMenu('s', 'm'), application.getCurrentUserToken(), application.getRouterQuery()]
  parentSays('getRouteQueryApi', 'query')
  parentSays('getCurrentUserToken', 'token')
  parentSays('isOpenMenu', 'menu')
  expect(await Promise.all(answers)).toEqual(['menu', 'token', 'query'])

  await application.openWindow('t', '/u', { pageCode: 'p', params: 1 })
  const date = {
    title: 't',
    url: '/u',
    isSwitchToNewPage: true,
    isAlwaysCreateNew: true,
    isOpenInCurrentTab: false,
    pageCode: 'p',
  }
  expect(posted().at(-1)).toEqual({ msg: '打开页签', type: 'openWindow', date })
})

test("relayed messages reach the page's hook after the first, and only those of its group", () => {
  const { parentSays } = openPage({ framed: true })
  const heard: unknown[] = []
  window.webReceiveMessage = (_type, _group, _sender, message) => heard.push(message)
  parentSays('listen', { message: 'too early' })
  parentSays('setGroup', 'g')
  parentSays('listen', { group: 'other', message: 'foreign' })
  parentSays('listen', { group: 'g', message: 'own' })
  parentSays('Homelisten', { group: 'other', message: 'to all' })
  expect(heard).toEqual(['own', 'to all'])
})

test('a desktop host is bound on demand and comes before the parent page', async () => {
  const openPageOfHost = vi.fn()
  const closeWindow = vi.fn()
  const Application = {
    openPage: openPageOfHost,
    getLoginInfo: async () => ({ clientId: 'orvik-1' }),
    openMenu: () => Promise.reject(new Error('closed')),
  }
  const host = { Application, Browser: { getScreenName: async () => 'left' }, OrvikHelper: { closeWindow } }
  const { posted } = openPage({ framed: true, host })

  await application.openWindow('t', '/u', { isAlwaysCreateNew: false })
  expect(openPageOfHost).toHaveBeenCalledWith('left', 't', '/u', true, true, false, false, '')
  await application.closeWindow(true)
  expect(closeWindow).toHaveBeenCalledWith(true)
  expect(await application.openMenu('s', 'm')).toMatchObject({ code: '001' })
  expect(await application.canPopupScreen()).toBe(false)
  await expect(application.getOSName()).rejects.toThrow('getOSName')
  expect(posted()).toEqual([])
})

test('the workbench hands in initial parameters', async () => {
  openPage({ framed: true })
  const announced = new Promise((resolve) => {
    window.addEventListener('INITIAL_EVENT', () => resolve(application.getInitialData()))
  })
  window.initialize?.({ a: 1 })
  expect(await announced).toEqual({ a: 1 })
})
