import { recordOf } from '@tests/fixtures/annotationRecords'
import { dragMouse } from '@tests/fixtures/mouse'
import { clientPoint, openViewer } from '@tests/fixtures/openViewer'
import {
  type ElementBlockInfo,
  type ElementBlockTable,
  type Rect,
  rotatePoint,
  rotateRect,
  type TableCellBlock,
} from '@viewer/core/viewerUtils'
import { expect, test } from 'vitest'

/** Lines of 12-point characters from x 72: the first between y 62 and 74, each further one 18 lower. */
const LINES = { pages: [{ size: [450, 540] as const, lines: ['甲方应当付款', '乙方应当交货', '丙方负责担保'] }] }

function paragraph(index: number, outline: Rect, pieces?: number[]): ElementBlockInfo {
  return { type: 'PARAGRAPH', index, outline, page_merged_paragraph: pieces && { paragraph_indices: pieces } }
}

/** One row of two cells around the third line, divided after its second character. */
function tablePart(index: number, page: number, merge?: ElementBlockTable['page_merged_table']): TableCellBlock[] {
  const table: ElementBlockTable = {
    index,
    page,
    outline: [70, 95, 200, 113],
    grid: { rows: [], columns: [26] },
    cells: { '0_0': { text: 'who' }, '0_1': { text: 'what' } },
    page_merged_table: merge,
  }
  const outlines: Rect[] = [
    [70, 95, 96, 113],
    [96, 95, 200, 113],
  ]
  return outlines.map((outline, column) => ({
    type: 'TABLE_CELL',
    index,
    page,
    row: 0,
    cell: `0_${column}`,
    outline,
    table,
  }))
}

test('text is read by page, by lines and by rectangle, also from pages that were never in sight', async () => {
  const app = await openViewer({ pages: Array(12).fill(LINES.pages[0]) })
  const lines: Rect[] = [
    [96, 62, 144, 74],
    [72, 80, 144, 92],
  ]
  expect((await app.getPageText(12))?.replace(/\s/g, '')).toBe('甲方应当付款乙方应当交货丙方负责担保')
  expect((await app.getRangeTextByRects(lines, 12)).replace(/\s/g, '')).toBe('应当付款乙方应当交货')
  expect(await app.getTextInRectWithoutLineBreak(12, [70, 60, 96, 94])).toBe('甲方乙方')
  expect(await app.getTextInRectWithoutLineBreak(13, [70, 60, 96, 94])).toBe('')

  const boxes = await app.getAllCharBoxInSquare(12, [120, 62, 144, 92])
  expect(boxes.map(({ index, char }) => `${index}${char}`).join('')).toBe('0付1款2交3货')
  const loose = await app.getAllCharBoxInSquare(12, [120, 20, 300, 300])
  expect(loose.map(({ char }) => char).join('')).toBe('付款交货担保')
})

test.each([
  [90, 90],
  [180, 180],
  [270, 270],
  // lying on its side, or upside down
  [90, 0],
  [180, 0],
  [270, 0],
] as const)('on a page turned by %i degrees, text turned by %i is read as it runs', async (rotate, angle) => {
  const turnBack = { width: 400, height: 400, rotation: -angle }
  const baselines = { 甲方应当付款: 60, 乙方应当交货: 78, 三十日内有效: 260, 'still till it is': 300 }
  const texts = Object.entries(baselines).map(([text, baseline]) => {
    const [x, y] = rotatePoint(turnBack, [60, baseline])
    return { text, x, y, angle }
  })
  const app = await openViewer({ pages: [{ size: [400, 400], rotate, texts }] })
  const lines: Rect[] = [
    [84, 50, 132, 62],
    [60, 68, 132, 80],
  ]
  const inFile = lines.map((line) => rotateRect(turnBack, line))
  expect(await app.getRangeTextByRects(inFile, 1)).toBe('应当付款乙方应当交货')
  const textIn = async (square: Rect) =>
    (await app.getAllCharBoxInSquare(1, rotateRect(turnBack, square))).map(({ char }) => char).join('')
  expect(await textIn([84, 48, 108, 82])).toBe('应当应当')
  // blank in the middle
  expect(await textIn([84, 48, 108, 262])).toBe('应当应当日内')
  // letters so narrow that they stand close to each other whichever way they are read, and no text behind them
  expect(await textIn([58, 288, 300, 302])).toBe('still till it is')
})

test('a selection is told as the paragraphs and table rows that it covers', async () => {
  const app = await openViewer(LINES)
  const select = async () => {
    const selected = new Promise((resolve) => app.addEventListener('widget-drawing-end', resolve, { once: true }))
    dragMouse(clientPoint(app, 1, [97, 68]), clientPoint(app, 1, [120, 86]), clientPoint(app, 1, [143, 104]))
    await selected
  }
  expect(await app.getElementBySelection()).toEqual([])
  await app.setElementBlock(1, [paragraph(1, [70, 60, 200, 94]), ...tablePart(2, 0)])
  await select()
  expect(app.annotationManager.filter()).toEqual([])

  const cells = (...texts: string[]) => ({ index: 2, rows: [{ row: 0, cols: texts.map((text) => ({ text })) }] })
  await expect
    .poll(() => app.getElementBySelection())
    .toMatchObject([{ index: 1, selectedText: '应当付款\n乙方应当交货' }, cells('who', 'what')])
  expect(await app.getElementBySelection(false)).toMatchObject([
    { index: 1, selectedText: expect.stringMatching(/^应当付款\s?乙方应当交货$/) },
    cells('丙方', '负责担保'),
  ])
  expect(await app.getElementByRect(1, [100, 100, 100, 100])).toMatchObject({ cell: '0_1' })

  await app.setElementBlock(1, [])
  expect(await app.getElementBySelection()).toEqual([
    { type: 'SELECTION', text: expect.stringContaining('乙方应当交货') },
  ])
})

test('tables and paragraphs are followed over columns and pages', async () => {
  const app = await openViewer({ pages: ['1', '2', '3', '4'] })
  const pieces = [1, 4, 5, 6, 99]
  const clicked = tablePart(10, 2, 9)
  const pages = [
    [paragraph(1, [0, 0, 50, 50], pieces)],
    tablePart(9, 1, { cells_idx: { 9: {}, 10: {}, 11: {} } }),
    [...clicked, paragraph(4, [0, 0, 50, 50], pieces), paragraph(5, [300, 0, 350, 50], pieces)],
    [...tablePart(11, 3, 9), paragraph(6, [0, 0, 50, 50], pieces)],
  ]
  await Promise.all(pages.map((blocks, index) => app.setElementBlock(index + 1, blocks)))

  const parts = await app.getTableCellsByClickedCell(clicked[1])
  expect(parts.map((cells) => cells.map(({ index }) => index).join())).toEqual(['9,9', '10,10', '11,11'])
  // 420 pixels are 315 points.
  expect(await app.getParagraphMerged(3, 420, 20)).toMatchObject({
    current: { index: 5 },
    acrossColumn: { beforeBlocks: [{ index: 4 }], afterBlocks: [] },
    acrossPage: { beforeBlocks: [{ index: 1 }], afterBlocks: [{ index: 6 }] },
  })
  expect((await app.getParagraphMerged(3, 420, 20, true)).current).toBeUndefined()
})

test('of the annotations at a point only those with an area are stacked', async () => {
  const app = await openViewer(undefined, { defaultScaleValue: 75 })
  app.insertAnnotation([
    recordOf('Line', [0, 50, 100, 50], { id: 'flat' }),
    recordOf('Square', [40, 40, 60, 50], { id: 'box' }),
  ])
  expect(app.getAnnotationByCoord(1, 50, 50)?.data.id).toBe('flat')
  expect(app.getAllAnnotationsInCoord(1, 50, 50).map(({ id }) => id)).toEqual(['box'])
  expect(app.getAnnotationByCoord(1, 50, 51)).toBeUndefined()
})

test('a scan is known as one until the viewer ends, even in the middle of the question', async () => {
  const app = await openViewer({ pages: [{ images: [{ box: [0, 0, 595, 842] }] }, 'text'] })
  expect(await app.isScannedPage(0)).toBe(true)
  const [pending] = await Promise.all([app.isScannedPage(1), app.destroy()])
  expect([pending, await app.isScannedPage(0)]).toEqual([false, false])
})

test('outline, thumbnails and layers come from the document, and a layer that is switched off goes', async () => {
  const app = await openViewer({
    pages: [{ rects: [{ box: [0, 0, 60, 60], color: [255, 0, 0], layer: 'Seal' }] }, 'two'],
    outline: [{ title: 'Terms', page: 1 }],
    layers: [{ name: 'Seal', visible: true }],
  })
  expect(await app.getOutline()).toMatchObject([{ title: 'Terms' }])
  expect(await Promise.all([2, 3].map((page) => app.getThumbnailImage(page)))).toEqual([
    { page: 2, url: expect.stringMatching(/^data:image\/png/) },
    null,
  ])

  const corner = () => {
    const probe = new OffscreenCanvas(1, 1).getContext('2d')
    const { canvas } = app.pages[0]
    if (canvas) probe?.drawImage(canvas, -10, -10)
    return probe?.getImageData(0, 0, 1, 1).data.join()
  }
  expect(corner()).toBe('255,0,0,255')
  app.setLayer((await app.getLayer())?.map((layer) => ({ ...layer, visible: false })) ?? null)
  await expect.poll(corner).toBe('255,255,255,255')
})
