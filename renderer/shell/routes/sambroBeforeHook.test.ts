import { stubLocation } from '@tests/session/stubLocation'
import { setBuildSettings } from '@tests/setBuildSettings'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { createMemoryHistory, createRouter, NavigationFailureType, type RouteMeta } from 'vue-router'
import { webNotify } from '@/base/notices/webNotify'
import { fetchCompareList } from '@/session/api/compares'
import type { ServerConfig } from '@/session/protocol/ServerConfig'
import type { UserInfoRecord } from '@/session/protocol/UserInfoRecord'
import { connectSession } from '@/session/sessionLinks'
import { store } from '@/store/store'
import { sambroBeforeHook } from './sambroBeforeHook'

vi.mock('@/base/notices/webNotify')
vi.mock('@/session/api/compares')
afterEach(() => vi.resetAllMocks())

const component = { render: () => null }
const route = (name: string, meta: RouteMeta = {}, path = `/${name}`) => ({ path, name, meta, component })

function createTestRouter(config: ServerConfig = {}) {
  stubLocation('http://host/#/')
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', redirect: '/projectList' },
      route('login'),
      route('notFound'),
      route('repeatCheck'),
      route('commonProjectList'),
      route('diffResultDemoTab'),
      route('diffResult', {}, '/diffResult/:id'),
      route('HtmlDiffResult'),
      route('RevisionMode'),
      route('ResultCompareSplit'),
      route('projectList', { feature: 'enableCompare' }),
      {
        ...route('users', { feature: 'enableUserManagement' }),
        children: [route('user', { feature: 'enableCompare' })],
      },
    ],
  })
  router.beforeEach(sambroBeforeHook)
  onTestFinished(connectSession({ store, router }))
  store.commit('SET_CONFIG', config)
  return router
}

function signedInRouter(config?: ServerConfig, user: UserInfoRecord = {}) {
  const router = createTestRouter(config)
  store.commit('SET_USER_INFO', user)
  store.commit('SET_ISLOGIN', true)
  return router
}

const NO_LIST = { enable_diff: false }

test.each([
  { name: 'signed in, the sign-in page leads home', visits: ['/login'], ends: '/projectList' },
  { name: "a child needs its parent's switch too", visits: ['/user'], ends: '/notFound' },
  { name: 'both switches on', config: { user_management: true }, user: { role: 2 }, visits: ['/user'], ends: '/user' },
  {
    name: 'without the list, the repeat check is home',
    config: { ...NO_LIST, enable_similarity: true },
    visits: ['/'],
    ends: '/repeatCheck?page=1',
  },
  {
    name: 'but not for a refusal on the way from another page',
    config: { ...NO_LIST, enable_similarity: true },
    visits: ['/diffResult/1', '/projectList'],
    ends: '/notFound',
  },
  {
    name: 'from there the way home leads to the repeat check again',
    config: { ...NO_LIST, enable_similarity: true },
    visits: ['/diffResult/1', '/projectList', '/'],
    ends: '/repeatCheck?page=1',
  },
  { name: 'no right at all: told once, no circle', config: NO_LIST, visits: ['/login'], ends: '/notFound', told: 1 },
])('$name', async ({ config, user, visits, ends, told = 0 }) => {
  const router = signedInRouter(config, user)
  for (const address of visits) await router.push(address)
  expect(router.currentRoute.value.fullPath).toBe(ends)
  expect(webNotify).toHaveBeenCalledTimes(told)
})

test.each([
  { own: 0, shared: 1, first: '/', ends: 'commonProjectList' },
  { own: 1, shared: 1, first: '/', ends: 'projectList' },
  { own: 0, shared: 0, first: '/', ends: 'projectList' },
  { own: 0, shared: 'failing', first: '/', ends: 'projectList' },
  { own: 0, shared: 1, first: '/diffResult/1', ends: 'projectList' },
])('$own own and $shared shared comparisons, starting at $first: $ends', async ({ own, shared, first, ends }) => {
  setBuildSettings({ APP_DIST: 'NEMBRA' })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.mocked(fetchCompareList, { partial: true, deep: true }).mockImplementation(async ({ container_id }) => {
    const total = container_id === 5 ? shared : own
    if (typeof total !== 'number') throw { message: 'down' }
    return { status: 'ok', data: { total, items: Array(total).fill({ id: 1 }) } }
  })
  const router = signedInRouter({ non_perm_container_id: 5 })
  await router.push(first)
  if (first !== '/') await router.push('/')
  expect(router.currentRoute.value.name).toBe(ends)
})

test('the way back leads to where the first of several results was entered; the demo flag follows the route', async () => {
  const router = signedInRouter()
  await router.push('/diffResultDemoTab')
  expect(store.state.isDemo).toBe(true)
  const results = ['/diffResult/1', '/diffResult/2', '/HtmlDiffResult', '/RevisionMode', '/HtmlDiffResult']
  for (const address of ['/projectList?page=3', ...results, '/ResultCompareSplit']) await router.push(address)
  await router.push('/diffResult/1')
  // the session ends over a result
  store.commit('SET_ISLOGIN', false)
  await router.push('/login')
  store.commit('SET_ISLOGIN', true)
  await router.push('/diffResult/1')
  expect(store.state.fromRoute).toMatchObject({ name: 'projectList', query: { page: '3' } })
  expect(store.state.isDemo).toBe(false)
})

test('the first navigation ends also where signing in is up to the page around this one', async () => {
  setBuildSettings({ APP_DIST: 'MIRATOL' })
  vi.stubGlobal('window', { parent: {}, top: null })
  const router = createTestRouter()
  store.commit('SET_ISLOGIN', false)
  expect(await router.push('/projectList')).toMatchObject({ type: NavigationFailureType.aborted })
})
