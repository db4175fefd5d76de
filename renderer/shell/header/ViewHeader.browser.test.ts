import { setBuildSettings } from '@tests/setBuildSettings'
import { mount } from '@vue/test-utils'
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createMemoryHistory, createRouter } from 'vue-router'
import { notification } from '@/base/notices/notification'
import { writeToClipboard } from '@/base/writeToClipboard'
import type { ServerConfig } from '@/session/protocol/ServerConfig'
import type { UserInfoRecord } from '@/session/protocol/UserInfoRecord'
import { request } from '@/session/request/request'
import { connectSession } from '@/session/sessionLinks'
import { store } from '@/store/store'
import ViewHeader from './ViewHeader.vue'

vi.mock('@/session/request/request')
vi.mock('@/base/writeToClipboard')
vi.mock('@/base/notices/notification')
afterEach(() => vi.resetAllMocks())

interface Setting {
  edition: string
  user?: UserInfoRecord
  config?: ServerConfig
  workspaceToken?: string
}

/** Gives the server's answers by path, which a test may change. */
async function showHeader({ edition, user = {}, config = {}, workspaceToken }: Setting) {
  setBuildSettings({ APP_DIST: edition, APP_TEST_WEB_SERVICE: 'https://site.example' })
  onTestFinished(connectSession({ store }))
  const userInfo = { name: '', origin_id: 'u1', role: 1, ...user }
  store.commit('SET_USER_INFO', userInfo)
  store.commit('SET_CONFIG', config)
  store.commit('ZoltraModule/SET_WORKSPACE_TOKEN', workspaceToken ?? null)
  const server: Record<string, object> = { '/user/info': userInfo }
  vi.mocked(request).mockImplementation(async ({ url }) => ({ data: server[url] }))

  const routes = ['/projectList', '/dashboard', '/feedback'].map((path) => ({
    path,
    component: { render: () => null },
  }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/projectList')
  const header = mount(ViewHeader, {
    attachTo: document.body,
    global: { plugins: [router], stubs: { transition: false } },
  })
  onTestFinished(() => header.unmount())
  return server
}

const textsOf = (selector: string) => [...document.querySelectorAll(selector)].map((item) => item.textContent?.trim())
const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click()
const API_USER = { config: { enable_compare: true, api_token_enabled: true } }

test.each<Setting & { bar: string[]; menu: string[] }>([
  {
    edition: 'SAMBRO',
    user: API_USER,
    bar: ['文档比对', '希望在公司内部部署？', '企业版方案与报价', 'u1'],
    menu: ['退出'],
  },
  {
    edition: 'SAMBRO',
    user: { role: 2, platform: 'wx', user_name: '微信用户' },
    // the user management has no route here
    config: { dashboard_management: true, user_management: true },
    bar: ['文档比对', '数据统计', '微信用户'],
    menu: ['申请发票', '退出'],
  },
  { edition: 'ORBEL', user: API_USER, bar: ['文档比对', 'API', 'u1'], menu: ['到期时间 永久有效', '退出'] },
  { edition: 'FARNEK', user: { ...API_USER, name: '李' }, bar: ['文档管理', '我要反馈', '李'], menu: [] },
  { edition: 'MIRATOL', bar: ['文档管理'], menu: [] },
  { edition: 'ZOLTRA', workspaceToken: 'w', bar: ['文档管理', 'u1'], menu: [] },
])('$edition shows $bar', async ({ bar, menu, ...setting }) => {
  await showHeader(setting)
  await vi.dynamicImportSettled()
  await expect.poll(() => textsOf('header :is(a, button)')).toEqual(bar)
  expect(textsOf('.user-dropdown-menu li')).toEqual(menu)
})

test('the nickname guide is shown until the messaging service has handed the name over', async () => {
  const server = await showHeader({ edition: 'SAMBRO', user: { platform: 'wx', user_name: '微信用户' } })
  await press('微信用户')
  await page.getByRole('menuitem', { name: '授权微信昵称' }).click()
  await expect.element(page.getByRole('dialog').getByRole('emphasis')).toHaveTextContent('授权获取昵称和头像')

  server['/user/info'] = { platform: 'wx', user_name: '小王' }
  await page.getByRole('dialog').getByRole('button').click()
  await expect.poll(() => textsOf('.user-dropdown .name')).toEqual(['小王'])
  expect(request).toHaveBeenLastCalledWith(expect.objectContaining({ url: '/user/info', params: { sync_reruv: true } }))
  expect(textsOf('.user-dropdown-menu li')).toEqual(['申请发票', '退出'])
})

describe('the API tokens', () => {
  const TOKENS = { access_token: 'access-0123-secret', refresh_token: 'refresh-012-secret' }

  test('are shown cut short, copied whole and refreshed in place', async () => {
    const server = await showHeader({ edition: 'ORBEL', user: API_USER })
    server['/token'] = { ...TOKENS, expires_at: new Date(2030, 0, 2, 3, 4, 5).getTime() / 1000 }
    await press('API')
    await expect.poll(() => textsOf('code')).toEqual(['access-012***', 'refresh-01***'])
    await expect.element(page.getByRole('dialog')).toHaveTextContent(/有效期至：\s*2030-01-02 03:04:05/)
    expect(document.body.innerHTML).not.toContain('secret')

    vi.mocked(writeToClipboard).mockResolvedValueOnce(true).mockResolvedValueOnce(false)
    await press('复制')
    await press('复制')
    expect(writeToClipboard).toHaveBeenLastCalledWith(TOKENS.access_token)
    expect(notification.success).toHaveBeenCalledExactlyOnceWith('复制Token成功')
    expect(notification.error).toHaveBeenCalledExactlyOnceWith('复制失败')

    server['/refresh-token'] = { access_token: 'new', refresh_token: 'newer', expires_at: 1 }
    await press('Token 刷新')
    await expect.poll(() => textsOf('code')).toEqual(['new***', 'newer***'])
    expect(vi.mocked(request).mock.lastCall?.[0].data).toEqual({ refresh_token: TOKENS.refresh_token })
  })

  test('need no refreshing when they never expire', async () => {
    const server = await showHeader({ edition: 'ORBEL', user: API_USER })
    server['/token'] = { ...TOKENS, expires_at: null }
    await press('API')
    await expect.element(page.getByText('有效期：永久')).toBeVisible()
    expect(textsOf('.el-dialog .el-button')).toEqual(['复制', '查看'])
  })
})
