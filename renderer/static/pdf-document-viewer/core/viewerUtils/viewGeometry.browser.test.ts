import { makePdf } from '@tests/fixtures/makePdf'
import { DocumentLoadingTask } from '@viewer/core/library/DocumentLoadingTask'
import type { PageViewport, PDFDocumentProxy } from '@viewer/core/library/pdfLibrary'
import { normalizeRect, type Rect } from '@viewer/core/viewerUtils'
import { PDFName, PDFNumber } from 'pdf-lib'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { getViewportInfo, keepInside, toPagePoint, toPageRect, toViewPoint, toViewRect } from './viewGeometry'

const PAGES = [
  { name: 'a page turned by 90 of its own', spec: { size: [600, 800], rotate: 90 } },
  { name: 'a plain page', spec: { size: [600, 800] } },
  { name: 'a cropped page', spec: { size: [600, 800], cropBox: [40, 70, 500, 760] } },
  { name: 'a cropped page turned by 270', spec: { size: [600, 800], cropBox: [40, 70, 500, 760], rotate: 270 } },
  { name: 'an upside-down page in units of two points', spec: { size: [600, 800], rotate: 180 } },
] as const
const VIEWS = [0, 90, 180, 270].flatMap((rotation) => [0.5, 1, 4].map((zoom) => ({ rotation, zoom })))
const RECT: Rect = [100.25, 200, 300, 250.5]

let task: DocumentLoadingTask
let pdf: PDFDocumentProxy
beforeAll(async () => {
  const data = await makePdf({
    pages: PAGES.map(({ spec }) => spec),
    edit: (document) => document.getPage(4).node.set(PDFName.of('UserUnit'), PDFNumber.of(2)),
  })
  task = new DocumentLoadingTask({ data, workerSrc: '/static/pdf-document-viewer/worker/pdf.worker.js' })
  pdf = await task.promise
})
afterAll(() => task.destroy())

const showRect = (viewport: PageViewport, [left, top, right, bottom]: Rect): Rect => {
  const [x1, y1] = viewport.convertToViewportPoint(left, top)
  const [x2, y2] = viewport.convertToViewportPoint(right, bottom)
  return [x1, y1, x2, y2]
}
const near = (values: readonly number[]) => values.map((value) => expect.closeTo(value, 8))

// The PDF library's own matrix, by which pages are laid out, says where a rectangle must appear.
describe.each(PAGES.map((page, index) => ({ ...page, pageNumber: index + 1 })))('$name', ({ pageNumber }) => {
  test.each(VIEWS)('turned by $rotation at zoom $zoom', async ({ rotation, zoom }) => {
    const page = await pdf.getPage(pageNumber)
    const viewport = page.getViewport({ scale: (zoom * 4) / 3, rotation: (page.rotate + rotation) % 360 })
    const [left, , , top] = page.view
    const inPdfSpace: Rect = [left + RECT[0], top - RECT[1], left + RECT[2], top - RECT[3]]
    const [x1, y1, x2, y2] = showRect(viewport, inPdfSpace)
    const outline = normalizeRect([x1, y1, x2, y2])

    const view = getViewportInfo({ viewport, rotation })
    expect(toViewRect(view, RECT)).toEqual(near(outline))
    expect(toViewPoint(view, [RECT[0], RECT[1]])).toEqual(near([x1, y1]))
    expect(toPagePoint(view, [x1, y1])).toEqual(near([RECT[0], RECT[1]]))
    let rect = RECT
    for (let round = 0; round < 100; round++) rect = toPageRect(view, toViewRect(view, rect))
    expect(rect).toEqual(near(RECT))

    // A difference mark is measured on the page as an unrotated viewer shows it.
    const upright = page.getViewport({ scale: 1 / page.userUnit })
    const mark = normalizeRect(showRect(upright, inPdfSpace))
    const markView = getViewportInfo({ viewport, rotation }, true)
    expect(toViewRect(markView, mark)).toEqual(near(outline))
    expect(toPageRect(markView, outline)).toEqual(near(mark))
  })
})

test.each<[string, Rect, Rect]>([
  ['inside', [10, 10, 500, 60], [10, 10, 500, 60]],
  ['over the left and top edge', [-20, -5, 80, 45], [0, 0, 100, 50]],
  ['over the right and bottom edge', [450, 680, 550, 730], [400, 650, 500, 700]],
  ['wider than the page', [-10, 0, 1000, 10], [-510, 0, 500, 10]],
])('keepInside: %s', (_, rect, kept) => {
  expect(keepInside(rect, 500, 700)).toEqual(kept)
})
