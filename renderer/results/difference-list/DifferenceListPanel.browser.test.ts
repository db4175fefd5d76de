import { mountInPage } from '@tests/harness/mountInPage'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, shallowReactive } from 'vue'
import { fetchDiffContexts } from '@/session/api/compareResults'
import type { DiffId, DiffRecord, Rect } from '@/session/protocol/DiffRecord'
import { formatDiffData, getDiffTypes } from '@/store/formatDiff'
import { store } from '@/store/store'
import DifferenceListPanel from './DifferenceListPanel.vue'

vi.mock('@/session/api/compareResults', { spy: true })

const BOX: Rect = [0, 0, 50, 10]

function contextsOf(ids: readonly DiffId[]) {
  const diffs = (id: DiffId) => [{ left: { text: `old ${id}`, page0: [BOX] }, right: { text: `new ${id}` } }]
  return { status: 'ok' as const, data: Object.fromEntries(ids.map((id) => [id, { diffs: diffs(id) }])) }
}

function differences(count: number, record: Partial<DiffRecord> = {}) {
  const records = Array.from({ length: count }, (_, id) => ({ id, type: 'cells_change', ...record }))
  return formatDiffData(records, 1, 2)
}

async function show(given: Partial<InstanceType<typeof DifferenceListPanel>['$props']>, height = 500) {
  const server = vi.mocked(fetchDiffContexts).mockImplementation(async (_, ids) => contextsOf(ids))
  onTestFinished(() => void server.mockReset())
  const onShowDiffs = vi.fn()
  const props = shallowReactive({ compareId: 1, filteredDiffResult: [], lazyLoad: true, currentDiffIndex: 0, ...given })
  const { room } = await mountInPage(() => h(DifferenceListPanel, { ...props, onShowDiffs }), height)
  const textsIn = (selector: string) =>
    [...room.querySelectorAll(`${selector} .left .text`)].map(({ textContent }) => textContent)
  return {
    props,
    room,
    server,
    onShowDiffs,
    texts: () => textsIn('.difference-item'),
    active: () => textsIn('.difference-item.active').join(),
    scrollToEnd: () => room.querySelector('.difference-list')?.scrollTo(0, 1e6),
  }
}

const oldTexts = (count: number) => Array.from({ length: count }, (_, id) => `old ${id}`)

test.each([
  { total: 11, selected: 10, loaded: 11, requests: 2 },
  { total: 50, selected: 35, loaded: 40, requests: 4 },
])(
  'selecting $selected of $total loads up to it and brings it into view',
  async ({ total, selected, loaded, requests }) => {
    const { props, texts, active, server } = await show({ filteredDiffResult: differences(total) })
    await expect.poll(texts).toEqual(oldTexts(10))
    props.currentDiffIndex = selected
    await expect.poll(active).toBe(`old ${selected}`)
    await expect.element(page.getByText(`new ${selected}`)).toBeInViewport()
    expect(texts()).toEqual(oldTexts(loaded))
    expect(server).toHaveBeenCalledTimes(requests)
  },
)

test('an entry far away is shown without those in between, and the list grows upwards from it', async () => {
  const { props, room, texts, active, onShowDiffs } = await show({ filteredDiffResult: differences(5001) })
  await expect.poll(texts).toEqual(oldTexts(10))
  props.currentDiffIndex = 5000
  await expect.poll(texts).toEqual(oldTexts(5001).slice(4990))
  await expect.element(page.getByText('new 5000')).toBeInViewport()

  room.querySelector('.difference-list')?.scrollTo(0, 0)
  await expect.poll(texts).toEqual(oldTexts(5001).slice(4980))
  await expect.element(page.getByText('new 4990')).toBeInViewport()
  await page.getByText('old 4991').click()
  expect(onShowDiffs).toHaveBeenLastCalledWith(4991)

  props.currentDiffIndex = 3
  await expect.poll(active).toBe('old 3')
  await expect.element(page.getByText('new 3')).toBeInViewport()
})

test('the selected entry stands above the customer-service bar, and one too tall for that is shown from its start', async () => {
  const { props, room, texts, active } = await show({ filteredDiffResult: differences(20) })
  room.style.setProperty('--service-bar-height', '200px')
  await expect.poll(texts).toHaveLength(10)
  room.querySelectorAll<HTMLElement>('.difference-item')[4].style.height = '300px'
  props.currentDiffIndex = 5
  await expect.poll(active).toBe('old 5')
  const bottomOf = (element?: Element | null) => element?.getBoundingClientRect().bottom ?? 0
  const free = () => bottomOf(room) - bottomOf(room.querySelector('.difference-item.active'))
  await expect.poll(free).toBeGreaterThanOrEqual(200)
  props.currentDiffIndex = 4
  await expect.element(page.getByText('old 4')).toBeInViewport()
  props.currentDiffIndex = 9
  await expect.poll(active).toBe('old 9')
  await expect.poll(free).toBeGreaterThanOrEqual(200)
})

test('types of one name are ticked together, and every type ticked reads as "all"', async () => {
  const types = ['para_insert', 'chars_change', 'chars_replace']
  store.commit('pdfDiffResultModule/SET_DIFF_TYPES', getDiffTypes(types.map((type, id) => ({ id, type }))))
  store.commit('pdfDiffResultModule/SET_CURRENT_TYPE_SELECTED', types)
  await show({})
  await page.getByRole('complementary').getByText('全部类型').click()
  await page.getByRole('option', { name: '段落文字改动 (2)' }).click()
  expect(store.state.pdfDiffResultModule.diffFilters.types).toEqual(['chars_change', 'chars_replace'])
})

test('a list that becomes too short to scroll goes on loading by itself', async () => {
  const { room, texts } = await show({ filteredDiffResult: differences(25) })
  await expect.poll(texts).toEqual(oldTexts(10))
  room.style.height = '4000px'
  await expect.poll(texts).toEqual(oldTexts(25))
  await expect.element(page.getByText('无更多数据')).toBeInTheDocument()
})

test('a batch that fails is offered again, and the entries so far stay', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => logged.mockRestore())
  const { server, texts, scrollToEnd } = await show({ filteredDiffResult: differences(15), currentDiffIndex: -1 })
  await expect.poll(texts).toHaveLength(10)

  server.mockRejectedValueOnce({ message: '服务器繁忙' })
  scrollToEnd()
  await expect.element(page.getByText('服务器繁忙')).toBeVisible()
  expect(texts()).toHaveLength(10)
  await page.getByRole('button', { name: '重试' }).click()
  await expect.poll(texts).toEqual(oldTexts(15))
})

test('a batch of the list before a filter change is not added, and known texts are not asked for again', async () => {
  const all = differences(30)
  const { props, server, texts, scrollToEnd } = await show({ filteredDiffResult: all, currentDiffIndex: -1 })
  await expect.poll(texts).toHaveLength(10)
  const slow = Promise.withResolvers<ReturnType<typeof contextsOf>>()
  server.mockReturnValueOnce(slow.promise)
  scrollToEnd()
  await expect.poll(() => server.mock.calls).toHaveLength(2)

  props.filteredDiffResult = [all[25], all[3]]
  await expect.poll(texts).toEqual(['old 25', 'old 3'])
  expect(server).toHaveBeenLastCalledWith(1, [25])
  slow.resolve(contextsOf(server.mock.calls[1][1]))
  await expect.poll(() => store.state.pdfDiffResultModule.cacheContexts[19]).toBeDefined()
  expect(texts()).toEqual(['old 25', 'old 3'])
})

test('a click on a unit selects its difference and has the unit marked; a click on a heading ends that', async () => {
  const { onShowDiffs, active } = await show({ filteredDiffResult: differences(3) })
  const unit = () => store.state.pdfDiffResultModule.currentMiniDiff

  await page.getByText('old 2').click()
  expect([onShowDiffs.mock.calls, active()]).toEqual([[[2]], 'old 2'])
  expect(unit()).toMatchObject({ parentDiffId: 2, leftAnnot: [{ outline: BOX }] })
  await page.getByRole('button', { name: '单元格改动 2' }).click()
  expect([onShowDiffs.mock.lastCall, unit()]).toEqual([[1], {}])
})

test('differences that bring their texts need no request', async () => {
  const inline = differences(12, { left_box: { page0: [BOX] }, left_context: [['inline', BOX]] })
  const { server, texts } = await show({ filteredDiffResult: inline, lazyLoad: false })
  expect([texts(), server.mock.calls]).toEqual([Array(12).fill('inline'), []])
})
