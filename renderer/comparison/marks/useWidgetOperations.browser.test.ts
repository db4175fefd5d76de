import { addressOfPdf, compareDataOf, expectShown, openComparison } from '@tests/fixtures/openComparison'
import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import type { DiffRecord } from '@/session/protocol/DiffRecord'
import { formatDiffData } from '@/store/formatDiff'
import { store } from '@/store/store'

const CHARS = [
  { text: '合', box: [100, 400, 120, 420] },
  { text: '同', box: [120, 400, 140, 420] },
  { text: '外', box: [300, 400, 320, 420] },
]

/** Answers the requests for a page's characters, the first of them with a failure. */
function serveChars() {
  const { open } = XMLHttpRequest.prototype
  const asked: string[] = []
  const answer = URL.createObjectURL(
    new Blob([JSON.stringify({ data: { chars: CHARS } })], { type: 'application/json' }),
  )
  const spy = vi.spyOn(XMLHttpRequest.prototype, 'open').mockImplementation(function (
    this: XMLHttpRequest,
    method,
    url,
  ) {
    asked.push(String(url).replace(/^.*api\/v1/, ''))
    open.call(this, method, asked.length === 1 ? `${answer}gone` : answer, true)
  })
  onTestFinished(() => spy.mockRestore())
  return asked
}

async function openScan(isOnlyShowCurrentDiff = true) {
  store.commit('pdfDiffResultModule/SET_DIFF_FILE_OCR', { left_ocr: { 1: true }, right_ocr: {} })
  onTestFinished(() => store.commit('pdfDiffResultModule/RESET_DIFF_RESULT'))
  const records: DiffRecord[] = [
    {
      id: 1,
      type: 'chars_delete',
      left_box: { 1: [[120, 400, 140, 420]] },
      left_outline: { 1: [[100, 400, 300, 420]], 2: [[100, 60, 300, 80]] },
    },
    { id: 2, type: 'chars_delete', left_box: { 1: [[120, 500, 140, 520]] } },
  ]
  const address = await addressOfPdf({ pages: Array(5).fill({}) })
  const comparison = await openComparison({
    compareData: compareDataOf(formatDiffData(records, 1, 2), address, address),
    displayOptions: { isOnlyShowCurrentDiff },
  })
  await comparison.view.changeCurrentDiff(0)
  await expectShown(comparison, 0)
  return comparison
}

test('a block shows the way to its next page at once, and its other buttons with the pointer', async () => {
  const { view, find, all } = await openScan()
  const shownButtons = () =>
    all('.operation-icon')
      .filter((button) => button.checkVisibility())
      .map(({ title }) => title)
  expect(shownButtons()).toEqual(['内容跨页，点击查看'])
  await userEvent.hover(find('.diff-box .widget-content'))
  expect(shownButtons()).toEqual(['OCR解析结果', '复制OCR解析结果', '内容跨页，点击查看'])
  find('.document-viewer').click()
  expect(shownButtons()).toEqual(['内容跨页，点击查看'])

  await userEvent.click(find('.cross-page'))
  await expect.poll(() => view.pdfViewer1?.currentPageNumber).toBe(3)
})

test('with all differences marked, one that is not current is painted and has its buttons too', async () => {
  const comparison = await openScan(false)
  await comparison.view.changeCurrentDiff(1)
  await expectShown(comparison, 1)
  const box = comparison.find('.diff-box:not(.active)')
  expect(getComputedStyle(box).backgroundColor).toBe('rgba(64, 157, 255, 0.5)')
  await userEvent.hover(box)
  expect(comparison.find('.check-ocr').checkVisibility()).toBe(true)
})

test('recognised characters cover their block, follow a zoom, and go with the mark', async () => {
  const { view, find, all } = await openScan()
  const asked = serveChars()
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => logged.mockRestore())
  const written = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const isShown = () => all('.ocr-chars').map((overlay) => overlay.checkVisibility({ visibilityProperty: true }))
  const boxOf = (selector: string) =>
    Object.values(find(selector).getBoundingClientRect().toJSON()).map(Number).map(Math.round)

  find('.check-ocr').click()
  await expect.poll(() => logged.mock.calls).toHaveLength(1)
  expect(isShown()).toEqual([])
  find('.check-ocr').click()
  await expect.poll(isShown).toEqual([true])
  expect(all('.ocr-chars text').map(({ textContent }) => textContent.trim())).toEqual(['合', '同'])

  const before = boxOf('.ocr-chars')
  view.pdfViewer1?.setScale(1)
  await expect.poll(() => boxOf('.ocr-chars')[2]).not.toBe(before[2])
  expect(boxOf('.ocr-chars')).toEqual(boxOf('.diff-block-ocr-cross-page'))

  find('.check-ocr').click()
  expect(isShown()).toEqual([false])
  find('.check-ocr').click()
  find('.copy-ocr').click()
  await expect.poll(() => written.mock.calls).toEqual([['合同']])
  expect(asked).toEqual(Array(2).fill('/compares/1/files/1/pages/1/chars'))

  await view.changeCurrentDiff(1)
  expect(isShown()).toEqual([])
})
