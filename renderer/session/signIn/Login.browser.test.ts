import 'element-plus/dist/index.css'
import { connectTestSession } from '@tests/session/connectTestSession'
import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createMemoryHistory, createRouter } from 'vue-router'
import { notification } from '@/base/notices/notification'
import Login from './Login.vue'

function openLogin() {
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/:rest(.*)', component: {} }] })
  const session = connectTestSession(
    { accessToken: "the former user's", config: { enable_csrf_token: true } },
    { router },
  )
  const wrapper = mount(Login, { props: { redirect: '/projectList?page=2' }, attachTo: document.body })
  onTestFinished(() => {
    wrapper.unmount()
    notification.close()
  })
  return { ...session, route: () => router.currentRoute.value.fullPath }
}

async function signIn() {
  await page.getByLabelText('账号').fill('Li')
  await page.getByLabelText('密码').fill('pw')
  await userEvent.keyboard('{Enter}')
}

test('an empty form is not sent', async () => {
  const { dispatched } = openLogin()
  await page.getByRole('button', { name: '登录' }).click()
  await expect.element(page.getByText('请输入账号')).toBeVisible()
  await expect.element(page.getByText('请输入密码')).toBeVisible()
  expect(dispatched).toEqual([])
})

test('signing in drops the former token, renews the CSRF token and returns to the route asked for', async () => {
  const { state, dispatched, route } = openLogin()
  await signIn()
  await expect.poll(route).toBe('/projectList?page=2')
  expect(dispatched).toEqual([
    ['getCsrfToken'],
    ['login', { name: 'Li', password: 'pw' }],
    ['getCsrfToken'],
    ['getUserInfo'],
  ])
  expect(state.accessToken).toBe('')
})

test('a refusal is shown and leaves the form ready for another try', async () => {
  const { store, route } = openLogin()
  vi.spyOn(store, 'dispatch').mockResolvedValueOnce(null).mockRejectedValueOnce({ message: '用户名或密码错误' })
  await signIn()
  await expect.element(page.getByText('用户名或密码错误')).toBeVisible()
  await expect.element(page.getByLabelText('密码')).toHaveValue('pw')
  await expect.element(page.getByRole('button', { name: '登录' })).toBeEnabled()
  expect(route()).toBe('/')
})
