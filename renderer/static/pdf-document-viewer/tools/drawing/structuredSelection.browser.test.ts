/*
 * Checks what an Alt click and a triple click select when the text has a known block structure.
 * Small pages are built with up to four texts in a grid of boxes, and matching block records are
 * handed to the viewer in place of a layout analysis. One set of tests spreads a paragraph over
 * columns and pages, the other a table over two pages. Each selection is made with real clicks and
 * read back after the gesture is over.
 */
import type { PageSpec } from '@tests/fixtures/makePdf'
import { clientPoint, openViewer, showPage } from '@tests/fixtures/openViewer'
import { click, gestureOver, pressKey, selectedTexts } from '@tests/fixtures/selectText'
import type { ElementBlockInfo, ElementBlockTable, Point, Rect } from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '@viewer/index'
import { expect, test, vi } from 'vitest'

/** Two columns and two rows of boxes on a small page, each with its text at its top left. */
const boxOf = (position: number): Rect => {
  // Position 3 is column 1 of row 1, so its box is [160, 80, 290, 130].
  const [x, y] = [20 + (position % 2) * 140, 20 + Math.floor(position / 2) * 60]
  return [x, y, x + 130, y + 50]
}
/**
 * Empty texts are dropped only after the mapping, so the others keep the box of their original
 * position.
 */
const pageOf = (texts: string[]): PageSpec => ({
  size: [310, 150],
  texts: texts
    .map((text, position) => ({ text, x: boxOf(position)[0] + 4, y: boxOf(position)[1] + 14 }))
    .filter(({ text }) => text),
})
/**
 * Each `column` moves the point 12 to the right, about one character: column 4 of box 0 is [75,
 * 30], on the fifth character.
 */
const inBox = (position: number, column = 0): Point => [boxOf(position)[0] + 7 + column * 12, boxOf(position)[1] + 10]

async function openWithBlocks(
  pages: string[][],
  toBlock: (page: number, position: number) => Partial<ElementBlockInfo>,
) {
  const app = await openViewer({ pages: pages.map(pageOf) })
  // Going backwards leaves page 1 as the last one shown. `page` counts from 0 here, while
  // `showPage` and `setElementBlock` count from 1.
  for (const [page, texts] of [...pages.entries()].reverse()) {
    await showPage(app, page + 1)
    const blocks = texts.map((_, position) => ({
      type: 'PARAGRAPH',
      page,
      outline: boxOf(position),
      ...toBlock(page, position),
    }))
    // Boxes without text get a block as well, which the table tests need for their empty cells.
    await app.setElementBlock(page + 1, blocks)
  }
  return app
}

async function select(app: PdfViewerApp, pageNumber: number, point: Point, how: 'Alt' | 'triple click') {
  click(clientPoint(app, pageNumber, point), how === 'Alt' ? 1 : 3, { altKey: how === 'Alt' })
  await gestureOver(app)
  return selectedTexts(app)
}

test('a paragraph and a sentence go on in the next column and on further pages', async () => {
  const pages = [
    ['总则。甲方应当在', '收到货物以后的'],
    ['三十日内支付全部', '货款并且承担'],
    ['运费。乙方交货。', '另起一段。'],
  ]
  const parts = { paragraph_indices: [0, 1, 2, 3, 4] }
  const app = await openWithBlocks(pages, (page, position) => {
    const index = page * 2 + position
    // Indexes run through the document, two to a page: the second box of the last page has index 5
    // and stays outside the paragraph.
    return { index, page_merged_paragraph: index < 5 ? parts : null }
  })
  // Columns of the clicked page form one selection with a line break inside, whereas blocks on
  // other pages are selected one by one.
  const paragraph = ['总则。甲方应当在\n收到货物以后的', '三十日内支付全部', '货款并且承担', '运费。乙方交货。']
  const sentence = '甲方应当在收到货物以后的三十日内支付全部货款并且承担运费。'

  expect(await select(app, 1, inBox(1), 'triple click')).toEqual(paragraph)
  expect(document.querySelectorAll('.control-bar-wrapper.show')).toHaveLength(1)
  await select(app, 3, inBox(0), 'triple click')
  expect(await app.UIManager.getSelectedText()).toBe(`总则。${sentence}乙方交货。`)

  // The three points lie in different parts of the sentence, and each must lead to the whole of
  // it, backwards as well as forwards.
  for (const [pageNumber, point] of [
    [1, inBox(0, 4)],
    [2, inBox(1)],
    [3, inBox(0)],
  ] as const) {
    await select(app, pageNumber, point, 'Alt')
    expect(await app.UIManager.getSelectedText()).toBe(sentence)
  }
  expect(await select(app, 1, inBox(0), 'Alt')).toEqual(['总则。'])
  expect(await select(app, 3, inBox(0, 4), 'Alt')).toEqual(['乙方交货。'])
  // This point is the lower right corner of the third box, well away from its text.
  expect(await select(app, 1, [150, 130], 'Alt')).toEqual([])
})

async function openTable() {
  const pages = [
    ['', '单价', '货架', '三百元'],
    ['托盘', '二十元', '合计', ''],
  ]
  // Row and column, so position 3 gives "1_1".
  const keyOf = (position: number) => `${Math.floor(position / 2)}_${position % 2}`
  const tables = pages.map(
    (texts, page): ElementBlockTable => ({
      index: page,
      page,
      outline: [20, 20, 290, 130],
      grid: { rows: [55], columns: [135] },
      cells: Object.fromEntries(texts.map((text, position) => [keyOf(position), { text }])),
      page_merged_table: page ? 0 : { cells_idx: { 0: {}, 1: {} } },
    }),
  )
  return openWithBlocks(pages, (page, position) => ({
    type: 'TABLE_CELL',
    index: page,
    tableId: page,
    row: Math.floor(position / 2),
    cell: keyOf(position),
    table: tables[page],
  }))
}

test('a triple click selects a cell or, if so configured, its whole table with its line breaks', async () => {
  const app = await openTable()
  expect(await select(app, 1, inBox(2), 'triple click')).toEqual(['货架'])
  app.configMouseBehavior({ dbClickOnCell: 'SelectTable' })
  // The first cell of page 1 and the last of page 2 are empty, so the selection begins and ends at
  // their filled neighbours.
  expect(await select(app, 2, inBox(1), 'triple click')).toEqual(['单价\n货架\n三百元', '托盘\n二十元\n合计'])
  expect(await app.UIManager.getSelectedText()).toContain('\n')
})

test('in a table the Down key goes to the start of the next row', async () => {
  const app = await openTable()
  await select(app, 1, inBox(1), 'triple click')
  const [widget] = app.UIManager.sortedTextWidgets
  // The key press needs a selection whose character indexes have already arrived.
  await vi.waitUntil(() => widget.indexes.length, { timeout: 15_000 })
  pressKey('ArrowDown', { shiftKey: true })
  // The new end stands before the first character of the next row, so only the line break is
  // added.
  await expect.poll(() => widget.text).toBe('单价\n')
})
