import { expect, test, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import type { Paged } from '@/session/request/types'
import { usePagedRows } from './usePagedRows'

vi.mock('@/base/notices/notification')

test('an answer without rows is refused with a reason, and the page is again that of the rows', async () => {
  const pager = reactive({ page: 1 })
  const answers: Record<number, object> = { 1: { items: ['a'], total: 11 }, 2: {} }
  const fetchPage = async () => answers[pager.page] as Paged<string>
  const list = effectScope().run(() => usePagedRows(fetchPage, { selection: pager }))
  await list?.load()
  pager.page = 2
  expect(await list?.load()).toBe(false)
  expect([list?.rows.value, list?.isLoading.value, list?.failure.value, pager.page]).toEqual([
    ['a'],
    false,
    '网络错误',
    1,
  ])
})
