import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { replaceQuery, updateQuery } from './updateQuery'

test('writes that follow each other before the route has changed all arrive', async () => {
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/r/:id', component: {} }] })
  await router.push('/r/7?reverse=true&resultId=1')

  await Promise.all([updateQuery(router, { type: 'all' }), updateQuery(router, { resultId: 2 })])
  expect(router.currentRoute.value.fullPath).toBe('/r/7?reverse=true&resultId=2&type=all')

  await Promise.all([replaceQuery(router, { cmpId: 3 }), updateQuery(router, { resultId: 4 })])
  expect(router.currentRoute.value.fullPath).toBe('/r/7?cmpId=3&resultId=4')

  await router.push('/r/8')
  await updateQuery(router, { resultId: 5 })
  expect(router.currentRoute.value.fullPath).toBe('/r/8?resultId=5')
})
