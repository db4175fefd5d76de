/*
 * Runs the block tools against viewers in a browser, on pages with one red box, so that the size
 * of a cut image and its share of red show whether the right part was taken. `openTools` sets up a
 * viewer with its tools, and `describeImage` makes a canvas comparable as text. The expected sizes
 * follow from 4/3 CSS pixels to a point at zoom 1, on a screen with one device pixel to each CSS
 * pixel.
 */
import type { PageSpec } from '@tests/fixtures/makePdf'
import { dragMouse } from '@tests/fixtures/mouse'
import { clientPoint, openViewer, showPage } from '@tests/fixtures/openViewer'
import type { Rect } from '@viewer/core/viewerUtils'
import type { ViewerAppOptions } from '@viewer/index'
import { PDFName, PDFNumber } from 'pdf-lib'
import { expect, test, vi } from 'vitest'
import { BlockIdentificationTools } from './BlockIdentificationTools'
import { blockToAnnotationData } from './blockToAnnotationData'

const RED_BOX: Rect = [30, 60, 150, 120]
const PAGE: PageSpec = { size: [450, 540], rects: [{ box: RED_BOX, color: [255, 0, 0] }] }

async function openTools(pages: PageSpec[] = [PAGE], options?: ViewerAppOptions) {
  // Later entries win: `viewOnLoad: 1` replaces the tools' 0, and a test's own options replace
  // both.
  const viewer = await openViewer({ pages }, { ...BlockIdentificationTools.getAppOptions(), viewOnLoad: 1, ...options })
  return { viewer, tools: new BlockIdentificationTools(viewer) }
}

/** The size of an image, and how many of its pixels in a hundred are red. */
function describeImage(canvas: HTMLCanvasElement | null) {
  const { width = 0, height = 0 } = canvas ?? {}
  const pixels = new Uint32Array(
    canvas?.getContext('2d')?.getImageData(0, 0, width, height).data.buffer ?? new ArrayBuffer(0),
  )
  // Opaque red reads as 0xff0000ff in either byte order. A missing canvas gives "0 × 0, NaN %",
  // which fails the comparison instead of throwing.
  return `${width} × ${height}, ${Math.round((100 * pixels.filter((pixel) => pixel === 0xff0000ff).length) / pixels.length)} %`
}

test('a block is marked, moved and enlarged where it is', async () => {
  const { viewer, tools } = await openTools()
  tools.registerAnnotationTypes({ isAlwaysShow: ['image'] })
  const record = blockToAnnotationData(
    { id: 'a"b', type: 'image', pageNumber: 1, outline: [0, 0, 9, 9] },
    { expand: 0 },
  )
  const [element] = tools.addBlock(record)
  expect(tools.updateBlock([{ ...record, rect: RED_BOX }])).toEqual([element])
  // At 4/3 the box's 30 to 150 becomes 40 to 200, and 60 to 120 becomes 80 to 160. The caller's
  // record stays without the flag, since the tools set it on copies.
  expect([element?.outline, element?.isResizeEnable, record.identification]).toEqual([
    [40, 80, 200, 160],
    false,
    undefined,
  ])

  const image = tools.zoomInBlock({ pageNumber: 1, outline: RED_BOX, scale: 2, blockId: record.id })
  expect(describeImage(image.querySelector('canvas'))).toMatch(/^320 × 160, (9[6-9]|100) %/)
  // The image begins at the lower edge of the mark, y = 120 from the top of the page; a precision
  // of -1 allows less than 5 pixels of difference.
  expect(image.getBoundingClientRect().top).toBeCloseTo(clientPoint(viewer, 1, [0, 120])[1], -1)
})

test('blocks are cut from a page that was never in sight, of its own size, turned or not', async () => {
  const { tools } = await openTools([...Array(11).fill({}), PAGE])
  // 450 × 4/3 × 1.5 = 900, so this canvas has two pixels to a point, and the box of 120 × 60 gives
  // 240 × 120 below.
  const pageCanvas = await tools.getPageCanvas(12, 1.5)
  expect([pageCanvas.width, pageCanvas.height]).toEqual([900, 1080])
  const cut = (outline: Rect, more = {}) =>
    describeImage(tools.cropBlock({ pageNumber: 12, outline, pageCanvas, ...more }))
  expect(cut(RED_BOX)).toBe('240 × 120, 100 %')
  // the rows of pixels that it covers in part too
  expect(cut([30, 60.3, 150, 119.7])).toBe('240 × 120, 100 %')
  // The outline's left half, from 90 to 150, lies in the box. Its width is 120 × 4/3 × 0.75 = 120
  // pixels, whatever the scale of the canvas it is cut from.
  expect(cut([90, 60, 210, 120], { scale: 0.75 })).toMatch(/^120 × 60, (4[89]|50) %/)
  // The outline is given on the turned page: with a height of 540, y from 60 to 120 becomes x from
  // 420 to 480, and the old x becomes y.
  expect(cut([420, 30, 480, 150], { pageCanvasRotation: 90 })).toBe('120 × 240, 100 %')
})

test('a page’s own image is cut rightly at a zoom where it has fewer pixels than the screen', async () => {
  // At zoom 2 the page would need 1200 × 1440 = 1,728,000 pixels, far over this limit, yet the cut
  // must still measure 320 × 160.
  const { viewer, tools } = await openTools([PAGE], { maxCanvasPixels: 500_000 })
  await showPage(viewer, 1, { zoom: 2 })
  expect(describeImage(tools.cropBlock({ pageNumber: 1, outline: RED_BOX }))).toMatch(/^320 × 160, (9\d|100) %/)
})

test('a block is cut from where its mark lies on a page that counts in units of two points', async () => {
  const viewer = await openViewer({
    pages: [PAGE],
    // The outline counts in the page's units: 120 units × 2 points × 4/3 = 320 pixels.
    edit: (document) => document.getPage(0).node.set(PDFName.of('UserUnit'), PDFNumber.of(2)),
  })
  const image = new BlockIdentificationTools(viewer).cropBlock({ pageNumber: 1, outline: RED_BOX })
  expect(describeImage(image)).toMatch(/^320 × 160, (9\d|100) %/)
})

test.each([90, 45])('a page turned by %i° is first made to fit a viewer that fits its pages', async (rotation) => {
  const { viewer, tools } = await openTools([PAGE], { defaultScaleValue: 'page-width' })
  const { div } = viewer.pages[0]
  // Asks for the same turn again after each rendering, so repeated calls must leave the page as it
  // is.
  viewer.addEventListener('pagerendered', () => tools.rotatePage({ pageNumber: 1, rotation }))
  tools.rotatePage({ pageNumber: 1, rotation })
  // The call returns before the page is turned, hence the polling that follows.
  expect(div.dataset.rotation).toBeUndefined()
  await expect.poll(() => div.dataset.rotation).toBe(String(rotation))
  const image = div.querySelector('canvas')?.getBoundingClientRect()
  expect([div.clientWidth, image?.width]).toEqual([innerWidth - 20, expect.closeTo(innerWidth - 20, -0.5)])
  expect(image?.left).toBeCloseTo(div.getBoundingClientRect().left + div.clientLeft, -0.5)
})

test('a drawn selection is reported to the last caller only, and taken off the page', async () => {
  const { viewer, tools } = await openTools([{ ...PAGE, rotate: 90 }], { defaultScaleValue: 75 })
  const [replaced, report] = [vi.fn(), vi.fn()]
  // Takes the first call's listener off, so one drag reaches `report` alone.
  tools.drawSelection(replaced)
  tools.drawSelection(report)
  // The unturned page's lower left corner, which the quarter turn brings to the upper left. At 75
  // % a point is 0.75 × 4/3 = 1 pixel, so the drag's offsets are the expected rectangle.
  const [x, y] = clientPoint(viewer, 1, [0, 540])
  dragMouse([x + 50, y + 60], [x + 150, y + 100])
  await expect.poll(() => report.mock.calls.length).toBe(1)
  // On the page as it is shown, like every block.
  expect(report.mock.calls[0][0].rect).toEqual([50, 60, 150, 100].map((value) => expect.closeTo(value, -0.3)))
  // Polled, because the removal waits for a timeout after the report.
  await expect.poll(() => viewer.filterAnnotation()).toEqual([])
  expect(replaced).not.toHaveBeenCalled()
})
