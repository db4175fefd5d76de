import type { PageSpec } from '@tests/fixtures/makePdf'
import { centerOf } from '@tests/fixtures/mouse'
import {
  addressOfPdf,
  type Comparison,
  compareDataOf,
  demoCompareData,
  expectShown,
  mountComparison,
  openComparison,
} from '@tests/fixtures/openComparison'
import { scriptRequests } from '@tests/harness/scriptRequests'
import { setBuildSettings } from '@tests/setBuildSettings'
import { TormelDocumentProxy } from '@viewer/core/TormelDocumentProxy'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { EventBus } from '@/base/EventBus'
import { awaitAnimationFrame } from '@/base/timing/awaitAnimationFrame'
import type { Rect, Side } from '@/session/protocol/DiffRecord'
import { formatDiffData } from '@/store/formatDiff'
import { store } from '@/store/store'
import { SIDES } from './ShownDiff'

vi.mock('@/session/request/request')

const pressKey = (key: string) => document.dispatchEvent(new KeyboardEvent('keydown', { key }))

async function settle() {
  for (let frame = 0; frame < 4; frame++) await awaitAnimationFrame()
}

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

describe('a mark covers its spot', () => {
  const SPOT: Rect = [440, 500, 500, 530]

  /** Whether the page's image is black under the middle of the mark, however the image is turned. */
  function isOnInk(mark: HTMLElement): boolean {
    const canvas = mark.closest('.page')?.querySelector('canvas')
    if (!canvas) return false
    const [clientX, clientY] = centerOf(mark)
    const probe = new MouseEvent('probe', { clientX, clientY })
    canvas.dispatchEvent(probe)
    const ratio = canvas.width / canvas.clientWidth
    const pixel = canvas.getContext('2d')?.getImageData(probe.offsetX * ratio, probe.offsetY * ratio, 1, 1).data
    return pixel?.[0] === 0 && pixel[3] === 255
  }

  const zoom = (scale: number) => (comparison: Comparison) => {
    comparison.view.pdfViewer1?.setScale(scale)
    comparison.view.pdfViewer2?.setScale(scale)
  }

  async function resizeWindow(width: number, height: number) {
    onTestFinished(() => page.viewport(1280, 800))
    await page.viewport(width, height)
  }

  interface Case {
    name: string
    left?: PageSpec
    /** Where the server sees the spot on the left. */
    seenAt?: Rect
    foundTurnedBy?: number
    change?: (comparison: Comparison) => unknown
  }

  test.each<Case>([
    { name: 'on a page that the file turns', left: { rotate: 90 }, seenAt: [312, 440, 342, 500] },
    { name: 'on a scan that lies on its side', foundTurnedBy: 90, seenAt: [500, 95, 530, 155] },
    { name: 'on a scan that is upside down', foundTurnedBy: 180, seenAt: [95, 312, 155, 342] },
    { name: 'on a page of another size than the first', left: { size: [600, 1400] } },
    { name: 'after zooming out', change: zoom(0.5) },
    { name: 'after zooming in so far that it lies beside the viewer', change: zoom(2) },
    { name: 'after zooming the right document alone', change: ({ view }) => view.pdfViewer2?.setScale(2) },
    { name: 'in a smaller window', change: () => resizeWindow(760, 360) },
    { name: 'in a larger window', change: () => resizeWindow(1900, 1100) },
    ...SIDES.map((side) => ({
      name: `resized, pointer on the ${side}`,
      change: ({ scroller }: Comparison) => userEvent.hover(scroller(side)).then(() => resizeWindow(1700, 1000)),
    })),
  ])('$name', async ({ left, seenAt = SPOT, foundTurnedBy, change }) => {
    const blank = Array<PageSpec>(12).fill({})
    const inked: PageSpec = { rects: [{ box: SPOT, color: [0, 0, 0] }] }
    const record = { id: 1, type: 'chars_change', left_box: { 8: [seenAt] }, right_box: { 3: [SPOT] } }
    const comparison = await openComparison({
      compareData: compareDataOf(
        formatDiffData([record], 1, 2),
        await addressOfPdf({ pages: blank.with(8, { ...inked, ...left }) }),
        await addressOfPdf({ pages: blank.with(3, inked) }),
        [{ page: '8', ret_rotation: foundTurnedBy }],
      ),
    })
    await comparison.view.changeCurrentDiff(0)
    await expectShown(comparison, 0)

    if (change) {
      const width = () => comparison.find('.right-container .annotation.active').clientWidth
      const before = width()
      // With the pointer on the left document a zoom keeps the spot under it in place instead.
      await userEvent.hover(comparison.find('.right-container header'))
      await change(comparison)
      await expect.poll(width).not.toBe(before)
      await expectShown(comparison, 0)
    }
    await expect.poll(() => comparison.all('.annotation.active').map(isOnInk)).toEqual([true, true])
  })
})

describe('scrolling', () => {
  /** Eight differences on one line of page 40, whose icons therefore stand far below it, and one on page 50. */
  async function openLongDocuments(showFileNameMode?: 'only_top') {
    const at = (id: number, page: number) => {
      const box: Rect = [40 * id, 300, 40 * id + 20, 315]
      return { id, type: 'chars_change', left_box: { [page]: [box] }, right_box: { [page + 2]: [box] } }
    }
    const records = [...Array.from({ length: 8 }, (_, index) => at(index + 1, 40)), at(9, 50)]
    const address = await addressOfPdf({ pages: Array(60).fill({}) })
    const comparison = await openComparison({
      compareData: compareDataOf(formatDiffData(records, 1, 2), address, address),
      displayOptions: { showFileNameMode },
    })
    const parts = {
      strip: comparison.find('.diff-control-bar'),
      left: comparison.scroller('left'),
      right: comparison.scroller('right'),
    }
    return { comparison, ...parts }
  }

  test.each([undefined, 'only_top'] as const)('the strip mirrors the left document to the pixel (%s)', async (mode) => {
    const { comparison, strip, left } = await openLongDocuments(mode)
    await comparison.view.changeCurrentDiff(8)
    await expectShown(comparison, 8)
    // A mark reaches 2 pt above its box.
    expect(Math.abs(strip.scrollTop - left.scrollTop)).toBeLessThan(3)
  })

  test('the strip leads both documents, the left one leads the strip, the right one nothing', async () => {
    const { comparison, strip, left, right } = await openLongDocuments()
    await comparison.view.changeCurrentDiff(0)
    await expectShown(comparison, 0)

    await userEvent.hover(strip)
    strip.scrollTop += 120
    await settle()
    await expectShown(comparison, 0)

    const [stripBefore, leftBefore] = [strip.scrollTop, left.scrollTop]
    const rightLine = () => comparison.find('polyline[data-side="right"]').getAttribute('points')
    const lineBefore = rightLine()
    right.scrollTop += 90
    await expect.poll(rightLine).not.toBe(lineBefore)
    expect([strip.scrollTop, left.scrollTop]).toEqual([stripBefore, leftBefore])

    const rightBefore = right.scrollTop
    await userEvent.hover(left)
    left.scrollTop -= 200
    await expect.poll(() => strip.scrollTop).toBe(left.scrollTop)
    await settle()
    expect(right.scrollTop).toBe(rightBefore)
  })

  test('a selection holds while the left document has the pointer and the focus', async () => {
    const { comparison, left } = await openLongDocuments()
    await comparison.view.changeCurrentDiff(5)
    await userEvent.click(left)
    for (const index of [6, 7]) {
      await userEvent.keyboard('{ArrowDown}')
      await expectShown(comparison, index)
      await settle()
      await expectShown(comparison, index)
    }
  })

  test("coming back to the difference's page from far away does not throw the reader to the difference", async () => {
    const { comparison, strip, left } = await openLongDocuments()
    await comparison.view.changeCurrentDiff(0)
    await expectShown(comparison, 0)
    const nearby = left.scrollTop + 250
    const hasMark = () => comparison.all('.left-container .annotation.active').length > 0

    await userEvent.hover(left)
    for (let page = 0; hasMark(); page += 2) {
      comparison.view.pdfViewer1?.jumpToPage(page)
      await expect.poll(() => comparison.view.pdfViewer1?.getRenderedPages(), { interval: 5 }).toContain(page)
    }
    left.scrollTop = nearby
    await expect.poll(hasMark).toBe(true)
    await settle()
    expect([left.scrollTop, strip.scrollTop]).toEqual([nearby, nearby])
  })
})

describe('when earlier pages turn out to be of another size', () => {
  /** Pages 3 to 8 of the side are low ones, whose sizes come only with `releasePages`. */
  async function openWithLatePages(side: Side) {
    const late = Promise.withResolvers<void>()
    const { getPage } = TormelDocumentProxy.prototype
    const delay = vi.spyOn(TormelDocumentProxy.prototype, 'getPage')
    delay.mockImplementation(async function (this: TormelDocumentProxy, pageNumber) {
      if (pageNumber >= 3 && pageNumber <= 8) await late.promise
      return getPage.call(this, pageNumber)
    })
    onTestFinished(() => delay.mockRestore())

    const box: Rect = [100, 300, 200, 315]
    const record = { id: 1, type: 'chars_change', left_box: { 15: [box] }, right_box: { 15: [box] } }
    const addressOf = (each: Side) => {
      const pages = Array<PageSpec>(30).fill({})
      return addressOfPdf({ pages: each === side ? pages.fill({ size: [595, 400] }, 2, 8) : pages })
    }
    const comparison = await openComparison({
      compareData: compareDataOf(formatDiffData([record], 1, 2), await addressOf('left'), await addressOf('right')),
    })
    await comparison.view.changeCurrentDiff(0)
    await expectShown(comparison, 0)

    async function releasePages() {
      const pages = comparison.all(`.${side}-container .page`)
      late.resolve()
      await expect.poll(() => pages.filter((each) => each.clientHeight < pages[0].clientHeight)).toHaveLength(6)
      await settle()
    }
    return { comparison, releasePages }
  }

  test.each(SIDES)('the difference stays beside its icon (%s)', async (side) => {
    const { comparison, releasePages } = await openWithLatePages(side)
    await userEvent.hover(comparison.scroller(side))
    await releasePages()
    await expectShown(comparison, 0)
  })

  test.each(SIDES)('whoever reads on keeps the place (%s)', async (side) => {
    const { comparison, releasePages } = await openWithLatePages(side)
    await userEvent.hover(comparison.scroller(side))
    comparison.scroller(side).scrollTop += 150
    await settle()
    const markTop = () => comparison.find(`.${side}-container .annotation.active`).getBoundingClientRect().top
    const before = markTop()
    await releasePages()
    expect(markTop()).toBeCloseTo(before, 0)
  })
})

test('a search hit stays in the middle while the scans before it are turned upright, and so become lower', async () => {
  const address = await addressOfPdf({ pages: Array(20).fill({}) })
  const pageInfo = Array.from({ length: 20 }, (_, page) => ({ page, ret_rotation: 90 }))
  const { all, find, scroller } = await openComparison({ compareData: compareDataOf([], address, address, pageInfo) })
  scriptRequests({ 'GET /compares/1/files/1/search': { data: [{ page: 12, chars: [{ box: [100, 40, 130, 52] }] }] } })
  await userEvent.click(find('.left-container .search'))
  await page.getByPlaceholder('请输入关键词').fill('违约')
  await userEvent.keyboard('{Enter}')

  const isTurned = (pageNumber: number) =>
    all(`.left-container [data-page-number="${pageNumber}"][data-rotation]`).length
  await expect.poll(() => [12, 13].every(isTurned)).toBe(true)
  await settle()
  await expect.poll(() => centerOf(find('.current-hit'))[1] - centerOf(scroller('left'))[1]).toBeCloseTo(0, -1)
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

  await view.handleDiffFiltersChanged(false)
  expect(comparison.all('.annotation, polyline, .diff-control-item.active')).toEqual([])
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

  function openHtml(html: string) {
    return openComparison({
      compareData: compareDataOf(formatDiffData([changeOf(1), changeOf(2)], 1, 2), '', ''),
      viewerConfig: { leftViewerType: 'html', leftHtmlContent: html, rightViewerType: 'html', rightHtmlContent: html },
    })
  }

  test('a Word document shows its text, with each icon beside its difference', async () => {
    const paragraph = (id: number) => `<p data-zqdid="n${id}" style="margin: 900px 0">第${id}条</p>`
    const { view, find, all } = await openHtml(paragraph(1) + paragraph(2))
    await view.changeCurrentDiff(1, { inCenter: true })

    const icon = find('.diff-control-item.active')
    expect(icon.offsetTop).toBeGreaterThan(1800)
    for (const side of SIDES) {
      expect(Math.abs(centerOf(find(`.${side}-container [data-diff-id="2"]`))[1] - centerOf(icon)[1])).toBeLessThan(30)
    }
    expect(all('polyline')).toHaveLength(2)
  })

  test("another sheet selects that sheet's first difference, or none", async () => {
    const sheet = (id: number) =>
      `<table data-zqd-sheetname="表&quot;${id}"><tr><td data-zqdid="n${id}">金额</td></tr></table>`
    const { view, wrapper, all } = await openHtml(sheet(1) + sheet(2) + sheet(3))
    await view.changeCurrentDiff(0)

    view.htmlViewer1?.changeExcelTable('表"2')
    await expect.poll(() => wrapper.emitted('change-current-diff')?.at(-1)).toEqual([2, 1])
    view.htmlViewer2?.changeExcelTable('表"3')
    await expect.poll(() => wrapper.emitted('change-current-diff')?.at(-1)).toEqual([undefined, -1])
    expect(all('polyline, .diff-control-item.active')).toEqual([])
  })
})
