import { scriptRequests } from '@tests/harness/scriptRequests'
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useConvertTasks } from './useConvertTasks'

vi.mock('@/session/request/request')
vi.mock('@/base/notices/notification')

const LIST = 'GET /diff/convert-pdf/list'

/** The list, with a server whose answers the test gives one by one, in any order. */
function openList() {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { sentTo } = scriptRequests()
  const scope = effectScope()
  const list = scope.run(useConvertTasks)
  if (!list) throw new Error('The scope has ended')
  const answer = (index: number, status: number) =>
    sentTo(LIST)[index].answer({ data: { page: 1, size: 10, total: 1, items: [{ id: index, status }] } })
  return { list, scope, answer, requests: () => sentTo(LIST) }
}

test('it is fetched every ten seconds until nothing is converting', async () => {
  const { list, answer, requests } = openList()
  expect(list.isLoading).toBe(true)
  await answer(0, 1)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(list.isLoading).toBe(false)
  await answer(1, 2)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(requests()).toHaveLength(2)
})

test('a late answer is dropped, and cleared filters are not sent', async () => {
  const { list, answer, requests } = openList()
  list.filterBy({ status: [], type: ['2', '3'] })
  await answer(1, 2)
  await answer(0, 1)
  expect(list.tasks).toEqual([{ id: 1, status: 2 }])
  expect(requests()[1].params).toEqual({ page: 1, size: 10, order_by: 'created_utc', desc: true, type_list: '2,3' })
  expect(vi.getTimerCount()).toBe(0)
})

test('no answer arms a timer once the dialog is gone', async () => {
  const { list, scope, answer } = openList()
  scope.stop()
  await answer(0, 1)
  list.fetchTasks()
  await answer(1, 1)
  expect(vi.getTimerCount()).toBe(0)
})
