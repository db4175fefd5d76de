import type { PageSpec } from '@tests/fixtures/makePdf'
import { centerOf } from '@tests/fixtures/mouse'
import {
  addressOfPdf,
  type Comparison,
  compareDataOf,
  expectShown,
  openComparison,
} from '@tests/fixtures/openComparison'
import { scriptRequests } from '@tests/harness/scriptRequests'
import { TormelDocumentProxy } from '@viewer/core/TormelDocumentProxy'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { EventBus } from '@/base/EventBus'
import { awaitAnimationFrame } from '@/base/timing/awaitAnimationFrame'
import type { Rect, Side } from '@/session/protocol/DiffRecord'
import { formatDiffData } from '@/store/formatDiff'
import { store } from '@/store/store'
import { SIDES } from '../ShownDiff'

vi.mock('@/session/request/request')

async function settle() {
  for (let frame = 0; frame < 4; frame++) await awaitAnimationFrame()
}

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

  test.each([
    { name: 'names in the toolbar' },
    { name: 'names above the documents', mode: 'only_top' as const },
    { name: 'pages with thinner borders, as at a browser zoom of 110 %', borderWidth: 8 },
  ])('the strip mirrors the left document to the pixel ($name)', async ({ mode, borderWidth = 9 }) => {
    const style = document.head.appendChild(document.createElement('style'))
    style.textContent = `.pdfViewer .page { border-width: ${borderWidth}px }`
    onTestFinished(() => style.remove())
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

  test('a finger leads whatever it scrolls, wherever the mouse rests', async () => {
    const { comparison, strip, left } = await openLongDocuments()
    await comparison.view.changeCurrentDiff(0)
    await expectShown(comparison, 0)
    const scrollByFinger = (element: HTMLElement, distance: number) => {
      element.dispatchEvent(new PointerEvent('pointerdown', { pointerType: 'touch' }))
      element.scrollTop += distance
    }

    await userEvent.hover(left)
    scrollByFinger(strip, 120)
    await settle()
    await expectShown(comparison, 0)

    await userEvent.hover(strip)
    scrollByFinger(left, -200)
    await expect.poll(() => strip.scrollTop).toBe(left.scrollTop)
  })

  test('the strip leads also after a document that went on gliding when the pointer had come over', async () => {
    const { comparison, strip, left } = await openLongDocuments()
    await comparison.view.changeCurrentDiff(0)
    await expectShown(comparison, 0)

    await userEvent.hover(strip)
    for (const scrolled of [left, strip]) scrolled.dispatchEvent(new WheelEvent('wheel'))
    strip.scrollTop += 120
    await settle()
    await expectShown(comparison, 0)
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

test('after a difference at the end of a wide page, a page that fits is shown whole again', async () => {
  const diffs = [
    { id: 1, page: 0, x: 1300 },
    { id: 2, page: 1, x: 540 },
  ].map(({ id, page, x }) => {
    const boxes: Record<number, Rect[]> = { [page]: [[x, 300, x + 40, 315]] }
    return { id, type: 'chars_change', left_box: boxes, right_box: boxes }
  })
  const address = await addressOfPdf({ pages: [{ size: [1400, 600] }, {}] })
  const comparison = await openComparison({ compareData: compareDataOf(formatDiffData(diffs, 1, 2), address, address) })
  for (const viewer of [comparison.view.pdfViewer1, comparison.view.pdfViewer2]) viewer?.setScale(0.5)
  for (const index of [0, 1]) {
    await comparison.view.changeCurrentDiff(index)
    await expectShown(comparison, index)
  }
  for (const side of SIDES) {
    const page = comparison.find(`.${side}-container [data-page-number="2"]`).getBoundingClientRect()
    expect(page.left).toBeGreaterThanOrEqual(comparison.scroller(side).getBoundingClientRect().left)
  }
})

test('several differences at the end of the shorter document stand level on both sides', async () => {
  const boxesAt = (page: number, id: number): Record<number, Rect[]> => ({
    [page]: [[40 * id, 800, 40 * id + 20, 815]],
  })
  const records = Array.from({ length: 8 }, (_, id) => ({
    id,
    type: 'chars_change',
    left_box: boxesAt(1, id),
    right_box: boxesAt(2, id),
  }))
  const [left, right] = [await addressOfPdf({ pages: ['', ''] }), await addressOfPdf({ pages: Array(5).fill('') })]
  const comparison = await openComparison({ compareData: compareDataOf(formatDiffData(records, 1, 2), left, right) })
  for (const index of [0, 7]) {
    await comparison.view.changeCurrentDiff(index, { inCenter: true })
    await expectShown(comparison, index)
    const tops = SIDES.map(
      (side) => comparison.find(`.${side}-container .annotation.active`).getBoundingClientRect().top,
    )
    expect(Math.abs(tops[0] - tops[1])).toBeLessThan(2)
  }
})

test('a spot low on a page that is far higher than the first comes into sight, though only then the page is loaded', async () => {
  store.state.config.file_range_load = true
  onTestFinished(() => {
    delete store.state.config.file_range_load
  })
  const high: PageSpec = { size: [595, 2400] }
  const address = await addressOfPdf({ pages: Array<PageSpec>(12).fill({}).with(5, high).with(9, high) })
  const boxes: Record<number, Rect[]> = { 5: [[100, 2300, 200, 2315]] }
  const diffs = formatDiffData([{ id: 1, type: 'chars_change', left_box: boxes, right_box: boxes }], 1, 2)
  const comparison = await openComparison({ compareData: compareDataOf(diffs, address, address) })
  await comparison.view.changeCurrentDiff(0)
  await expectShown(comparison, 0)
  comparison.view.pdfViewer1?.jumpToPage(9, [0, 2300])
  await expect.poll(() => comparison.all('.left-container [data-page-number="10"] canvas')).not.toHaveLength(0)
})

/** Has the key elements reviewed, with one on that page of both documents. */
async function reviewOnPage(comparison: Comparison, page: number, top = 300) {
  const box: Rect = [100, top, 200, top + 15]
  const places = { left_box: { [page]: [box] }, right_box: { [page]: [box] } }
  const finding = { id: 'key', type: 'recheck', customType: 'company-info', cmp_type: 2, index: 1, ...places }
  const [item] = formatDiffData([finding], 1, 2)
  await comparison.wrapper.setProps({ mode: 'PDF_SIMILARITY', pageCustomAnnotations: [item] })
  comparison.view.pdfViewer1?.setScale(2)
  const group = { type: 'company-info', title: '投标公司交叉审查', data: { consistent: [], inconsistent: [item] } }
  await store.dispatch('repeatCheckModule/openRecheckList', { group, isConsistent: false })
  onTestFinished(() => store.dispatch('repeatCheckModule/resetRecheckData'))
  EventBus.emit('change-custom-annotation', item)
  await settle()
}

test('a key element low on a large drawing comes into sight', async () => {
  const address = await addressOfPdf({ pages: [{}, { size: [1684, 2384] }, {}] })
  const comparison = await openComparison({ compareData: compareDataOf([], address, address) })
  await reviewOnPage(comparison, 1, 2300)
  const bottomOf = (element?: Element) => element?.getBoundingClientRect().bottom ?? Number.NaN
  const mark = () => comparison.all('.left-container .annotation.active').at(0)
  await expect.poll(() => bottomOf(mark())).toBeLessThan(bottomOf(comparison.scroller('left')))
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

  test.each(SIDES)('whoever has gone to the end of the document stays there (%s)', async (side) => {
    const { comparison, releasePages } = await openWithLatePages(side)
    const scroller = comparison.scroller(side)
    await userEvent.hover(scroller)
    scroller.scrollTop = scroller.scrollHeight
    await settle()
    await releasePages()
    expect(scroller.scrollTop).toBeCloseTo(scroller.scrollHeight - scroller.clientHeight, 0)
  })

  test.each([
    { name: 'a key element under review stays on the screen, and whoever has gone sideways there', scroll: [100, 0] },
    { name: 'whoever has scrolled on from it keeps the place', scroll: [0, 150] },
  ])('$name', async ({ scroll: [left, top] }) => {
    const { comparison, releasePages } = await openWithLatePages('left')
    await reviewOnPage(comparison, 20)
    comparison.scroller('left').scrollBy(left, top)
    await settle()
    const place = () => {
      const { left, top } = comparison.find('.left-container [data-page-number="21"]').getBoundingClientRect()
      return [Math.round(left), Math.round(top)]
    }
    const before = place()
    await releasePages()
    expect(place()).toEqual(before)
  })

  test('a reader at the end of the document is not taken back to the key element', async () => {
    const { comparison, releasePages } = await openWithLatePages('left')
    await reviewOnPage(comparison, 28)
    const scroller = comparison.scroller('left')
    scroller.scrollTop = scroller.scrollHeight
    await settle()
    await releasePages()
    expect(scroller.scrollTop).toBeCloseTo(scroller.scrollHeight - scroller.clientHeight, 0)
  })
})

test('a jump finds its spot on a scan that was turned upright, and so has shrunk', async () => {
  const address = await addressOfPdf({ pages: Array(3).fill({ size: [612, 1008] }) })
  const pageInfo = Array.from({ length: 3 }, (_, page) => ({ page, ret_rotation: 90 }))
  const { view, scroller } = await openComparison({ compareData: compareDataOf([], address, address, pageInfo) })
  await settle()
  view.pdfViewer1?.jumpToPage(0, [0, 200])
  const spot = view.pdfViewer1?.locateMark({ page: 0, outline: [100, 200, 200, 215] })
  // a mark reaches a little beyond its place
  expect(spot?.top).toBeCloseTo(scroller('left').getBoundingClientRect().top, -1)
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
