import { centerOf } from '@tests/fixtures/mouse'
import {
  addressOfPdf,
  compareDataOf,
  demoCompareData,
  expectShown,
  mountComparison,
  openComparison,
} from '@tests/fixtures/openComparison'
import { setBuildSettings } from '@tests/setBuildSettings'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { EventBus } from '@/base/EventBus'
import { awaitAnimationFrame } from '@/base/timing/awaitAnimationFrame'
import type { Rect, Side } from '@/session/protocol/DiffRecord'
import { formatDiffData } from '@/store/formatDiff'
import { store } from '@/store/store'
import { SIDES } from './ShownDiff'

vi.mock('@/session/request/request')

const pressKey = (key: string) => document.dispatchEvent(new KeyboardEvent('keydown', { key }))

test('the arrow keys go through the whole demo, and the address and the page follow', async () => {
  const compareData = await demoCompareData()
  const comparison = await openComparison({ compareData, displayOptions: { showFileNameMode: 'bottom' } })
  const diffs = compareData.filteredDiffResult

  for (const index of diffs.keys()) {
    pressKey('ArrowDown')
    await expectShown(comparison, index)
  }
  pressKey('ArrowDown')
  await awaitAnimationFrame()
  pressKey('ArrowUp')
  await expectShown(comparison, diffs.length - 2)

  const reported = diffs.map(({ id }, index) => [id, index])
  expect(comparison.wrapper.emitted('change-current-diff')).toEqual([...reported, reported.at(-2)])
  expect(comparison.router.currentRoute.value.query).toEqual({ type: 'all', resultId: String(diffs.at(-2)?.id) })
})

test('navigator and wheel step over ignored differences; an icon selects them', async () => {
  const comparison = await openComparison({
    compareData: await demoCompareData(),
    displayOptions: { isOnlyShowCurrentDiff: false },
    featureFlags: { enableJumpIgnore: true },
    ignoreIds: [7, 8, 10],
  })
  const { view, find, all } = comparison
  await view.changeCurrentDiff(5)
  await expectShown(comparison, 5)

  all('.diff-control-bar button')[1].click()
  await expectShown(comparison, 8)

  store.commit('pdfDiffResultModule/SET_ENABLE_WHEEL_JUMP_DIFF', true)
  onTestFinished(() => store.commit('pdfDiffResultModule/SET_ENABLE_WHEEL_JUMP_DIFF', false))
  for (const deltaY of [-100, -100, 100]) find('.diff-control-bar').dispatchEvent(new WheelEvent('wheel', { deltaY }))
  await expectShown(comparison, 10)

  find('.diff-control-item[data-index="9"]').click()
  await expectShown(comparison, 9)
  expect(find('polyline').style.stroke).toBe('rgb(204, 204, 204)')
  await comparison.wrapper.setProps({ ignoreIds: [] })
  expect(find('polyline').style.stroke).toBe('rgb(243, 164, 150)')

  const activeIds = all('.annotation.active').map(({ dataset }) => dataset.id)
  const { leftBoxes = [], leftBlocks = [], rightBoxes = [], rightBlocks = [] } = view.currentDiff ?? {}
  expect(activeIds).toEqual([leftBlocks, leftBoxes, rightBlocks, rightBoxes].flat().map(({ id }) => id))
})

test('selections wait for both documents, also for those of the next comparison', async () => {
  const tip = vi.fn()
  onTestFinished(EventBus.on('toggle-diff-navigator-tip', tip))
  const compareData = await demoCompareData()
  const comparison = await mountComparison({ compareData })
  const { view, wrapper, router } = comparison
  view.changeCurrentDiff(3)
  view.changeCurrentDiff('20')
  await expect.poll(() => router.currentRoute.value.query.resultId).toBe('21')
  await comparison.ready()
  await expectShown(comparison, 20)
  expect(wrapper.emitted('change-current-diff')).toEqual([[21, 20]])

  const { left, right } = compareData.documentUrl
  await wrapper.setProps({
    compareData: { ...compareData, compareId: 2, documentUrl: { left: `${left}?2`, right: `${right}?2` } },
  })
  expect([view.currentDiffIndex, view.documentReady, comparison.all('polyline')]).toEqual([
    -1,
    { left: false, right: false },
    [],
  ])
  view.changeCurrentDiff(30)
  await comparison.ready(2)
  await expectShown(comparison, 30)
  expect(comparison.all('.pdfViewer')).toHaveLength(2)
  expect(tip.mock.calls).toEqual([[{ visible: true, text: '点击切换差异' }]])
})

test('only the last of several quick selections is reported; the same again only when asked for', async () => {
  setBuildSettings({ APP_DIST: 'TUSKEL' })
  const comparison = await openComparison({ compareData: await demoCompareData() })
  const { view, wrapper } = comparison
  await Promise.all([view.changeCurrentDiff(30), view.changeCurrentDiff(12)])
  await expectShown(comparison, 12)
  await view.changeCurrentDiff(12)
  await view.changeCurrentDiff(12, { rerender: true })
  await expectShown(comparison, 12)
  expect(wrapper.emitted('change-current-diff')).toEqual([
    [13, 12],
    [13, 12],
  ])
})

test('a new filter starts at its first difference, or leaves nothing marked', async () => {
  const compareData = await demoCompareData()
  const comparison = await openComparison({ compareData })
  const { view, wrapper } = comparison
  await view.changeCurrentDiff(0)
  wrapper.setProps({ compareData: { ...compareData, filteredDiffResult: compareData.filteredDiffResult.slice(25) } })
  view.handleDiffFiltersChanged()
  await expectShown(comparison, 0)
  expect(wrapper.emitted('change-current-diff')?.at(-1)).toEqual([26, 0])

  const nothingMarked = () => expect(comparison.all('.annotation, polyline, .diff-control-item.active')).toEqual([])
  await view.handleDiffFiltersChanged(false)
  nothingMarked()

  // from a filter that lets nothing through back to all
  wrapper.setProps({ compareData: { ...compareData, filteredDiffResult: [] } })
  await view.handleDiffFiltersChanged()
  wrapper.setProps({ compareData })
  await view.handleDiffFiltersChanged(false)
  nothingMarked()
})

test('one-to-many: a difference of another sub-file is shown once that file has come', async () => {
  const box: Rect = [100, 400, 200, 415]
  const [part] = formatDiffData(
    [{ id: 1, type: 'chars_change', left_box: { 1: [box] }, right_box: { 2: [box] } }],
    1,
    2,
  )
  const { leftBoxes, leftBlocks, leftFirstBox, rightBoxes, rightBlocks, rightFirstBox, diffType } = part
  const sub2_diffs = { leftBoxes, leftBlocks, leftFirstBox, rightBoxes, rightBlocks, rightFirstBox }
  const entry = { id: 1, type: 'change', diffType, leftFirstBox, sub1_diffs: {}, sub2_diffs }
  const [main, second] = [
    await addressOfPdf({ pages: ['', '', '', ''] }),
    await addressOfPdf({ pages: ['', '', '', ''] }),
  ]
  const comparison = await openComparison({
    compareData: compareDataOf([entry], main, main),
    mode: 'PDF_MULTI',
    currentSubFileNum: 1,
    displaySubFileNums: [1, 2],
  })
  const { view, wrapper } = comparison
  await view.changeCurrentDiff(0)
  expect(wrapper.emitted('change-right-diff-document')).toEqual([[2]])

  view.resetRightDocumentChange()
  store.commit('multiDiffResultModule/SET_CURRENT_SUB_FILE_NUM', 2)
  await wrapper.setProps({
    currentSubFileNum: 2,
    compareData: { ...compareDataOf([entry], main, second), compareId: 2 },
  })
  await expectShown(comparison, 0)
  expect(wrapper.emitted('only-load-right-file')).toHaveLength(1)
  expect(wrapper.emitted('document-ready')).toHaveLength(1)
})

describe('documents that come as HTML', () => {
  const changeOf = (id: number) => {
    const nodes = [{ node_id: `n${id}`, highlights: [[0, 2]] satisfies [number, number][] }]
    return { id, type: 'chars_change', left: nodes, right: nodes }
  }

  function widenServiceBar() {
    const { style } = document.documentElement
    onTestFinished(() => void style.removeProperty('--service-bar-width'))
    style.setProperty('--service-bar-width', '150px')
  }

  function openHtml(html: string) {
    return openComparison({
      compareData: compareDataOf(formatDiffData([changeOf(1), changeOf(2)], 1, 2), '', ''),
      viewerConfig: { leftViewerType: 'html', leftHtmlContent: html, rightViewerType: 'html', rightHtmlContent: html },
    })
  }

  test('a Word document shows its text, with each icon beside its difference, also once its lines break anew', async () => {
    const paragraph = (id: number) => `<p data-zqdid="n${id}" style="margin: 900px 0">第${id}条</p>`
    const { view, find, all } = await openHtml(`${paragraph(1)}<p>${'设备'.repeat(999)}</p>${paragraph(2)}`)
    await view.changeCurrentDiff(1, { inCenter: true })

    const icon = find('.diff-control-item.active')
    const distances = () =>
      SIDES.map((side) => Math.abs(centerOf(find(`.${side}-container [data-diff-id="2"]`))[1] - centerOf(icon)[1]))
    expect(icon.offsetTop).toBeGreaterThan(1800)
    expect(Math.max(...distances())).toBeLessThan(30)
    expect(all('polyline')).toHaveLength(2)

    widenServiceBar()
    expect(Math.max(...distances())).toBeGreaterThan(30)
    await expect.poll(() => Math.max(...distances())).toBeLessThan(30)
  })

  test('a changed cell of a wide table stays in sight when the page becomes narrower', async () => {
    const cells = Array.from({ length: 30 }, (_, at) => `<td data-zqdid="n${30 - at}" style="min-width: 90px">第一列`)
    const { view, find } = await openHtml(`<table><tr>${cells.join('')}</table>`)
    await view.changeCurrentDiff(1)
    const isHidden = (side: Side) => {
      const [mark, table] = ['[data-diff-id="2"]', '.table-scroller'].map((part) => find(`.${side}-container ${part}`))
      return mark.getBoundingClientRect().right > table.getBoundingClientRect().right
    }
    expect(SIDES.filter(isHidden)).toEqual([])
    view.setIsScrollLeftViewer()
    widenServiceBar()
    expect(SIDES.filter(isHidden)).toEqual(SIDES)
    await expect.poll(() => SIDES.filter(isHidden)).toEqual([])
  })

  test('on a page that does not grow, too, icons stand beside the differences that arrive after the document', async () => {
    const { view, wrapper, find } = await openHtml(`<table><tr data-zqdid="n1"><td>1</td></tr></table>`)
    const inserted = (id: number) => ({
      id,
      type: 'line_insert',
      left: [{ node_id: 'n1', after: true }],
      right: [{ node_id: 'n1' }],
    })
    const diffs = formatDiffData([3, 4, 5, 6, 7].map(inserted), 1, 2)
    await wrapper.setProps({ compareData: compareDataOf(diffs, '', '') })
    await view.changeCurrentDiff(4)
    const distance = () => centerOf(find('.diff-control-item.active'))[1] - centerOf(find('[data-diff-id="7"]'))[1]
    await expect.poll(() => Math.abs(distance())).toBeLessThan(12)
  })

  test("another sheet selects that sheet's first difference, or none", async () => {
    const sheet = (id: number) =>
      `<table data-zqd-sheetname="表&quot;${id}"><tr height="150"><td><tr><td data-zqdid="n${id}">金额</table>`
    const { view, wrapper, all, find } = await openHtml(sheet(1) + sheet(2) + sheet(3))
    await view.changeCurrentDiff(0)

    view.htmlViewer1?.changeExcelTable('表"2')
    await expect.poll(() => wrapper.emitted('change-current-diff')?.at(-1)).toEqual([2, 1])
    // neither sheet can be scrolled, but the strip can
    const heights = ['.diff-control-item.active', '[data-diff-id="2"]'].map((part) => centerOf(find(part))[1])
    expect(heights[0]).toBeCloseTo(heights[1], -1)
    view.htmlViewer2?.changeExcelTable('表"3')
    await expect.poll(() => wrapper.emitted('change-current-diff')?.at(-1)).toEqual([undefined, -1])
    expect(all('polyline, .diff-control-item.active')).toEqual([])
  })

  test('another sheet shows a difference that is listed, an ignored one if it has no other', async () => {
    const cells = (...ids: number[]) => ids.map((id) => `<tr><td data-zqdid="n${id}">金额</td></tr>`).join('')
    const sheets = { 报价: cells(1), 交付: cells(2, 3), 说明: cells(4) }
    const html = Object.entries(sheets).map(([name, rows]) => `<table data-zqd-sheetname="${name}">${rows}</table>`)
    const { view, wrapper } = await openHtml(html.join(''))
    const list = (...ids: number[]) => compareDataOf(formatDiffData(ids.map(changeOf), 1, 2), '', '')
    await wrapper.setProps({ compareData: list(1, 2, 3, 4), featureFlags: { enableJumpIgnore: true }, ignoreIds: [3] })
    // a mark stays when a filter takes its difference off the list
    await wrapper.setProps({ compareData: list(1, 3, 4) })
    await view.changeCurrentDiff(0)
    view.htmlViewer1?.changeExcelTable('交付')
    await expect.poll(() => wrapper.emitted('change-current-diff')?.at(-1)).toEqual([3, 1])
  })
})
