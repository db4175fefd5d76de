import { scriptRequests } from '@tests/harness/scriptRequests'
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { notification } from '@/base/notices/notification'
import { DiffStatus } from '@/session/api/DiffStatus'
import { httpEvent } from '@/session/events/httpEvent'
import type { HttpEventOptions } from '@/session/events/types'
import { connectSession } from '@/session/sessionLinks'
import { store } from '@/store/store'
import { requestReAnalysis } from './actions/requestReAnalysis'
import { useListUpdates } from './useListUpdates'

vi.mock('@/session/request/request')
vi.mock('@/session/events/httpEvent')
vi.mock('@/base/notices/notification')

const LIST = 'POST /compares'
const row = (id: number, status: number, more = {}) => ({ id, type: 1, status, ...more })
const pageOf = (...items: object[]) => ({ items, total: items.length })
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

function openList({ hasStreams, selection = {} }: { hasStreams: boolean; selection?: object }) {
  vi.resetAllMocks()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const document = Object.assign(new EventTarget(), { hidden: false })
  vi.stubGlobal('document', document)
  vi.stubGlobal('window', new EventTarget())
  connectSession({ store })
  store.commit('SET_CONFIG', { compare_list_enable_sse: hasStreams })

  const streams: (HttpEventOptions & { send(event: string, data: object): void; end(): void })[] = []
  vi.mocked(httpEvent).mockImplementation(
    (_, options) =>
      new Promise((end) => {
        options.signal?.addEventListener('abort', () => end())
        streams.push({ ...options, end, send: (event, data) => options.onmessage?.({ event, data: { event, data } }) })
      }),
  )

  const scope = effectScope()
  const list = scope.run(() => useListUpdates(selection, async () => ({ page: 1 })))
  if (!list) throw new Error('The scope did not run')
  onTestFinished(() => {
    scope.stop()
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })
  const turnTo = () => document.dispatchEvent(new Event('visibilitychange'))
  return { ...list, ...scriptRequests(), streams, turnTo, leave: () => scope.stop() }
}

test('an update replaces its row whole, and no other row', async () => {
  const { loadList, streams, rows, isLoading } = openList({ hasStreams: true })
  const onLoaded = vi.fn()
  loadList({ onLoaded })
  await pass(0)
  streams[0].send('initial', pageOf(row(12, DiffStatus.COMPARING, { name: 'old' }), row(11, DiffStatus.SUCCESS)))
  expect([isLoading.value, onLoaded.mock.calls.length]).toEqual([false, 1])

  const other = rows.value[1]
  streams[0].send('update', { ...row(12, DiffStatus.SUCCESS), id: '12' })
  streams[0].send('update', row(99, DiffStatus.FAIL))
  expect(rows.value.map(({ status, name }) => [status, name])).toEqual([
    [DiffStatus.SUCCESS, undefined],
    [DiffStatus.SUCCESS, undefined],
  ])
  expect(rows.value[1]).toBe(other)

  streams[0].end()
  await pass(0)
  expect(onLoaded).toHaveBeenCalledTimes(1)
})

test('without streams, the late answer of an older search does not overwrite the newer one', async () => {
  const { loadList, sent, rows } = openList({ hasStreams: false })
  loadList()
  await pass(0)
  loadList()
  await pass(0)
  await sent[1].answer({ data: pageOf(row(2, DiffStatus.SUCCESS)) })
  await sent[0].answer({ data: pageOf(row(1, DiffStatus.SUCCESS)) })
  expect(rows.value.map(({ id }) => id)).toEqual([2])
})

test('a second load ends the first, which leaves the cover to it; leaving ends everything', async () => {
  const { loadList, streams, isLoading, sent, leave } = openList({ hasStreams: true })
  const first = loadList()
  await pass(0)
  loadList()
  await first
  await pass(0)
  expect(streams.map(({ signal }) => signal?.aborted)).toEqual([true, false])
  expect(streams[1].cancelToken).not.toBe(streams[0].cancelToken)
  expect([isLoading.value, sent]).toEqual([true, []])

  leave()
  expect([streams[1].signal?.aborted, vi.getTimerCount()]).toEqual([true, 0])
})

test('the backup fetch runs only while a row is unsettled, keeps unchanged rows, and yields to a newer load', async () => {
  const { loadList, streams, rows, sent, last } = openList({ hasStreams: true })
  loadList()
  await pass(0)
  streams[0].send('initial', pageOf(row(2, DiffStatus.SUCCESS), row(1, DiffStatus.SUCCESS)))
  await pass(10)
  expect(sent).toEqual([])

  const unchanged = rows.value[1]
  streams[0].send('update', row(2, DiffStatus.CREATE))
  await pass(10)
  await last(LIST).answer({ data: pageOf(row(2, DiffStatus.COMPARING), row(1, DiffStatus.SUCCESS)) })
  expect(rows.value[0].status).toBe(DiffStatus.COMPARING)
  expect(rows.value[1]).toBe(unchanged)

  await pass(10)
  loadList()
  await pass(0)
  streams[1].send('initial', pageOf(row(7, DiffStatus.SUCCESS)))
  await last(LIST).answer({ data: pageOf(row(2, DiffStatus.SUCCESS)) })
  expect(rows.value.map(({ id }) => id)).toEqual([7])
})

test.each([
  { row: 'waits for its upload', status: DiffStatus.AWAIT_UPLOAD, opened: 2 },
  { row: 'has settled', status: DiffStatus.SUCCESS, opened: 1 },
])('whoever comes back after the stream has ended: $opened streams in all when the row $row', async (now) => {
  const { loadList, streams, turnTo } = openList({ hasStreams: true })
  loadList()
  await pass(0)
  streams[0].send('initial', pageOf(row(1, now.status)))
  turnTo()
  streams[0].end()
  await pass(60)
  expect(streams).toHaveLength(1)
  turnTo()
  await pass(0)
  expect(streams).toHaveLength(now.opened)
})

test('a stream that brings nothing is not taken for an empty list', async () => {
  const { loadList, streams, failure, isLoading, last } = openList({ hasStreams: true })
  loadList()
  await pass(0)
  streams[0].end()
  await pass(0)
  await last(LIST).fail({ message: '网络错误' })
  expect([failure.value, isLoading.value]).toEqual(['网络错误', false])
  expect(notification.error).toHaveBeenCalledExactlyOnceWith('网络错误')
})

test('without streams it polls until every row has settled, whichever call fails on the way', async () => {
  const { loadList, sent, last } = openList({ hasStreams: false })
  vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  loadList()
  await pass(0)
  await last(LIST).answer({ data: pageOf(row(1, DiffStatus.COMPARING)) })
  loadList()
  await pass(0)
  await last(LIST).fail({ message: '网络错误' })
  await pass(5)
  await last(LIST).fail({ message: '网络错误' })
  await pass(5)
  await last(LIST).answer({ data: pageOf(row(1, DiffStatus.SUCCESS)) })
  await pass(5)
  expect(sent).toHaveLength(4)
  expect(notification.error).toHaveBeenCalledOnce()
})

test.each([
  { first: 'refresh', shown: 2 },
  { first: 'page turn', shown: 1 },
])('pager and rows agree after a failed page turn and a refresh: the $first ends first', async (order) => {
  const selection = { page: 1 }
  const { loadList, sent, rows } = openList({ hasStreams: false, selection })
  loadList()
  await pass(0)
  await sent[0].answer({ data: pageOf(row(1, DiffStatus.COMPARING)) })
  selection.page = 2
  loadList()
  await pass(5)
  const refresh = () => sent[2].answer({ data: pageOf(row(2, DiffStatus.SUCCESS)) })
  if (order.first === 'refresh') await refresh()
  await sent[1].fail({ message: '网络错误' })
  if (order.first === 'page turn') await refresh()
  expect([selection.page, rows.value[0].id]).toEqual([order.shown, order.shown])
})

test('an accepted re-analysis is followed to its end, also when the load after it has failed', async () => {
  const { loadList, patchRow, sent, rows } = openList({ hasStreams: false })
  const finished = { data: pageOf(row(1, DiffStatus.SUCCESS)) }
  loadList()
  await pass(0)
  await sent[0].answer(finished)
  await requestReAnalysis(
    async () => {},
    (mark) => patchRow(1, mark),
  )
  loadList()
  await pass(0)
  await sent[1].fail({ message: '服务器错误' })
  await pass(5)
  await sent[2].answer(finished)
  expect(rows.value).toEqual([expect.objectContaining({ status: DiffStatus.SUCCESS, re_parsing: false })])
})

test('a list that nothing has been read of yet tells why, also when a load without a cover has failed', async () => {
  const { loadList, sent, isLoading, failure } = openList({ hasStreams: false })
  loadList()
  await pass(0)
  loadList({ loading: false })
  await pass(0)
  await sent[1].fail({ message: '服务器错误' })
  expect([isLoading.value, failure.value]).toEqual([false, '服务器错误'])
})
