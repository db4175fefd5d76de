import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { updateRouteQuery } from './updateRouteQuery'

test('changes made in one turn all arrive, and are not carried into later ones', async () => {
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/result/:id', component: {} }] })
  await router.push('/result/7?reverse=true&old=1')
  await Promise.all([
    updateRouteQuery(router, { type: 'a', old: undefined }),
    updateRouteQuery(router, { resultId: 3 }),
  ])
  expect(router.currentRoute.value.fullPath).toBe('/result/7?reverse=true&type=a&resultId=3')

  await router.push('/result/8')
  await updateRouteQuery(router, { resultId: 1 })
  expect(router.currentRoute.value.fullPath).toBe('/result/8?resultId=1')
})
