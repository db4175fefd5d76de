import { stubLocation } from '@tests/session/stubLocation'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { request } from '@/session/request/request'
import { store } from '@/store/store'
import { establishSession } from './establishSession'
import { readStartAddress } from './readStartAddress'

vi.mock('@/session/request/request')

const routes = [
  { path: '/login', name: 'login' },
  { path: '/diffResultDemo', name: 'diffResultDemo' },
  { path: '/diffResult/:id', name: 'diffResult' },
].map((route) => ({ ...route, component: {} }))

const startAddress = () => readStartAddress(createRouter({ history: createMemoryHistory(), routes }))

test.each([
  { hash: '/login', state: { isLogin: false } },
  { hash: '/diffResultDemo', state: { isLogin: true, isDemo: true } },
  {
    hash: '/diffResult/12?p=secret',
    params: { p: 'secret', cmp_id: '12' },
    state: { isLogin: true, ptoken: 'secret', ptokenCompareId: '12' },
  },
])('$hash needs no user record', async ({ hash, params, state }) => {
  stubLocation(`http://host/#${hash}`)
  store.commit('SET_ISLOGIN', false)
  vi.mocked(request).mockReset().mockResolvedValue({ data: {} })
  await establishSession(startAddress(), '')
  expect(vi.mocked(request).mock.calls).toMatchObject([[{ url: '/config', params }]])
  expect(store.state).toMatchObject(state)
})

const REFUSED = { isRefused: true, message: '用户未登录' }
const FAILED = { message: '网络错误' }

test.each([
  { name: 'a refusal means that nobody is signed in', failures: [REFUSED], asked: 1, isLogin: false },
  {
    name: 'so does an account that has been closed',
    failures: [{ status: 'error', type: 107, message: '用户已禁用' }],
    asked: 1,
    isLogin: false,
  },
  { name: 'a hiccup goes unnoticed', failures: [FAILED, FAILED], asked: 3, isLogin: true },
  {
    name: 'a lasting failure is told',
    failures: [FAILED, FAILED, FAILED],
    asked: 3,
    isLogin: false,
    reason: '网络错误',
  },
])('$name', async ({ failures, asked, isLogin, reason }) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(console, 'error').mockReturnValue()
  stubLocation('http://host/#/diffResult/12')
  store.commit('SET_ISLOGIN', false)
  const left = [...failures]
  const userCalls = vi.fn()
  vi.mocked(request).mockImplementation(async ({ url }) => {
    if (url !== '/user/info') return { data: {} }
    userCalls()
    if (left.length > 0) throw left.shift()
    return { data: { id: 1 } }
  })
  const outcome = establishSession(startAddress(), '')
  await vi.runAllTimersAsync()
  expect(await outcome).toBe(reason)
  expect(userCalls).toHaveBeenCalledTimes(asked)
  expect(store.state.isLogin).toBe(isLogin)
})
