import { stubLocation } from '@tests/session/stubLocation'
import { expect, test, vi } from 'vitest'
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
  await establishSession(readStartAddress(createRouter({ history: createMemoryHistory(), routes })), '')
  expect(vi.mocked(request).mock.calls).toMatchObject([[{ url: '/config', params }]])
  expect(store.state).toMatchObject(state)
})
