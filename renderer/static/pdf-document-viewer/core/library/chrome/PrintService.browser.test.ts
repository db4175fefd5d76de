/*
 * Checks in a real browser what printing puts on paper and what it leaves behind. Most tests go
 * through `print`, which stubs the browser's print call and returns the pictures from the print
 * container, and `colorAt` then samples them. The others cover cancelling during loading and
 * refusing to print when annotations cannot be read.
 */
import { recordOf } from '@tests/fixtures/annotationRecords'
import { numberedPages } from '@tests/fixtures/makePdf'
import { openViewer, showPage } from '@tests/fixtures/openViewer'
import { RenderEngine } from '@viewer/core/RenderEngine'
import { TormelTransport } from '@viewer/core/TormelTransport'
import { AnnotationType, type Point, type Rect } from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '@viewer/index'
import { afterEach, expect, test, vi } from 'vitest'

// The stubs sit on `window`, `console` and a prototype, which the tests share.
afterEach(() => vi.restoreAllMocks())

/** The pictures that the browser is asked to print. */
async function print(app: PdfViewerApp): Promise<HTMLImageElement[]> {
  // The stub fires no `afterprint`, so the print service goes on waiting and the pictures stay in
  // the container to be read.
  const dialog = vi.spyOn(window, 'print').mockReturnValue()
  await app.triggerPrinting()
  await expect.poll(() => dialog).toHaveBeenCalled()
  return [...app.appConfig.printContainer.querySelectorAll('img')]
}

test('printed pages stay neither in the engine nor in the cache of the pages on screen', async () => {
  const app = await openViewer({ pages: numberedPages(6) })
  const cached = vi.spyOn(app.imageCache, 'set')
  expect(await print(app)).toHaveLength(6)
  const hadEngineObjects = await app.tormelTransport?.cleanup(5)
  expect(hadEngineObjects).toBe(false)
  // Other keys may appear, since the pages on screen are free to fill this cache meanwhile.
  expect(cached.mock.calls.filter(([key]) => key.startsWith('5_'))).toEqual([])
})

const WHITE = [255, 255, 255]

/** The colour at a point of a page that is 100 points wide and high, as the paper shows it. */
function colorAt(picture: HTMLImageElement, [x, y]: Point) {
  const context = new OffscreenCanvas(100, 100).getContext('2d')
  // Scaling to 100 by 100 makes one pixel one point, whatever the print resolution.
  context?.drawImage(picture, 0, 0, 100, 100)
  return [...(context?.getImageData(x, y, 1, 1).data ?? [])].slice(0, 3)
}

test.each(Object.values(RenderEngine))('the paper shows the layers that the screen shows: %s', async (renderEngine) => {
  const rects = [
    { box: [0, 0, 50, 50], color: [255, 0, 0], layer: 'Draft' },
    { box: [50, 0, 100, 50], color: [0, 0, 255], layer: 'Seal' },
  ] as const
  const layers = [
    { name: 'Draft', visible: true },
    { name: 'Seal', visible: false },
  ]
  const app = await openViewer({ pages: [{ size: [100, 100], rects }], layers }, { renderEngine })
  const checkboxes = () => app.appConfig.sidebar.layersView.querySelectorAll('input')
  await expect.poll(checkboxes).toHaveLength(2)
  // Clicking both boxes swaps the layers: Draft goes off and Seal comes on, the reverse of what
  // the file says.
  for (const checkbox of checkboxes()) checkbox.click()
  // Printing before the engine has taken over the change could still show the old layers.
  if (app.tormelTransport) await expect.poll(() => app.layers).toMatchObject([{ visible: false }, { visible: true }])

  const [picture] = await print(app)
  // x 25 lies in the Draft box, now white, and x 75 in the Seal box, now blue.
  expect([25, 75].map((x) => colorAt(picture, [x, 25]))).toEqual([WHITE, [0, 0, 255]])
})

/**
 * These are left, top, right and bottom, measured from the upper left corner of the unrotated
 * page. Each is 20 points wide and high, so adding 10 to the first two numbers gives the centre.
 */
const TOP_LEFT: Rect = [10, 10, 30, 30]
const TOP: Rect = [40, 10, 60, 30]
const TOP_RIGHT: Rect = [70, 10, 90, 30]
const LEFT: Rect = [10, 40, 30, 60]

test('the paper has the marks of the file and of its readers, and none of the host', async () => {
  const app = await openViewer({
    pages: [{ size: [100, 100] }, { size: [100, 100], rotate: 90 }],
    edit(document) {
      for (const page of document.getPages()) {
        for (const [x1, top, x2, bottom] of [TOP_LEFT, TOP]) {
          // PDF coordinates count upwards from the bottom edge: a top of 10 and a bottom of 30
          // become 90 and 70.
          const [y1, y2] = [100 - bottom, 100 - top]
          const QuadPoints = [x1, y2, x2, y2, x1, y1, x2, y1]
          const highlight = { Subtype: 'Highlight', Rect: [x1, y1, x2, y2], QuadPoints, C: [1, 0, 0] }
          page.node.addAnnot(document.context.register(document.context.obj(highlight)))
        }
      }
    },
  })
  app.registerAnnotation(AnnotationType.Square, { customType: 'mark' })
  for (const pageNumber of [1, 2]) {
    await showPage(app, pageNumber)
    // Index 1 is the highlight at `TOP`, the second one written to the file; its place is expected
    // to be white on paper.
    app.removeAnnotationById(app.annotationManager.getByPage(pageNumber)[1].data.id)
    const look = { pageNumber, subj: 'Highlight', color: [0, 255, 0] }
    app.insertAnnotation([
      recordOf('Square', TOP_RIGHT, look),
      recordOf('Square', LEFT, { ...look, customType: 'mark' }),
    ])
  }
  const [upright, turned] = await print(app)
  const centers = [TOP_LEFT, TOP, TOP_RIGHT, LEFT].map(([x, y]): Point => [x + 10, y + 10])
  // In the order of `centers`: the file's remaining highlight, the removed one, the reader's
  // square and the host's square of type `mark`.
  const expected = [[255, 0, 0], WHITE, [0, 255, 0], WHITE]
  expect(centers.map((point) => colorAt(upright, point))).toEqual(expected)
  // The second page is turned clockwise by 90 degrees, which takes the point 80, 20 to 80, 80.
  expect(centers.map(([x, y]) => colorAt(turned, [100 - y, x]))).toEqual(expected)
})

test('the dialog shows while pages are still loading, and its button ends the printing', async () => {
  const app = await openViewer()
  const dialog = app.appConfig.printServiceOverlay
  // Not awaited yet, because the dialog has to be visible and clickable before the printing
  // settles.
  const printing = app.triggerPrinting()
  expect(dialog.checkVisibility()).toBe(true)
  dialog.querySelector('button')?.click()
  await printing
  expect([dialog.checkVisibility(), app.printService]).toEqual([false, null])
})

test.each([
  { name: 'when they cannot be read', renderEngine: RenderEngine.PDFIUM },
  { name: 'without the engine', renderEngine: RenderEngine.PDFJS },
])('nothing is printed without its marks: $name', async ({ renderEngine }) => {
  const app = await openViewer(undefined, { renderEngine })
  app.insertAnnotation([recordOf('Square', TOP)])
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Stubbing the prototype reaches whichever transport instance the printing uses.
  vi.spyOn(TormelTransport.prototype, 'getPageAnnotations').mockRejectedValue(new Error('no answer'))
  const dialog = vi.spyOn(window, 'print').mockReturnValue()
  await app.triggerPrinting()
  await expect.poll(() => app.appConfig.errorWrapper.container.hidden).toBe(false)
  // The error must show without the print call ever being made, and the service must be gone.
  expect([dialog.mock.calls, app.printService]).toEqual([[], null])
})
