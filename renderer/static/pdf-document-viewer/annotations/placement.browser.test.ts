/*
 * Compares annotations with what the engine really draws. A black rectangle is rendered into a
 * page and located by its dark pixels, and the shapes of annotations made for the same place must
 * have the same bounds in the window. Further tests check that records survive a change of view
 * before the next drawing, and that a highlight finds its text.
 */
import { recordOf } from '@tests/fixtures/annotationRecords'
import { insert, openViewer, showPage } from '@tests/fixtures/openViewer'
import { AnnotationType, type Rect } from '@viewer/core/viewerUtils'
import { expect, test } from 'vitest'
import type { PageAnnotationLayerBuilder } from './PageAnnotationLayerBuilder'

/**
 * 60 points wide and 18 high; the unequal sides make a wrongly turned shape stand out.
 */
const BOX: Rect = [30, 45, 90, 63]
/**
 * Three zooms times four rotations give twelve views, which one open viewer goes through in turn.
 */
const VIEWS = [0.5, 1, 4].flatMap((zoom) => [0, 90, 180, 270].map((rotation) => ({ zoom, rotation })))

/** The shape that must cover the box, for each kind. */
const SHAPES = {
  Square: '.widget-content',
  Stamp: '.widget-content',
  TextDiff: '.widget-content',
  Highlight: '.annotation-quad',
  Line: '.annotation-line',
  Ink: '.annotation-path',
  PolyLine: '.annotation-polyline',
  Polygon: '.annotation-polygon',
} as const

/** Where the page's image is dark, in pixels of the window. */
function findInk({ pageInfo: { canvas } }: PageAnnotationLayerBuilder): number[] {
  const pixels = canvas?.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height)
  if (!canvas || !pixels) throw new Error('The page has no image')
  // The bounds start inverted, so the first dark pixel sets all four. The far edges get 1 added
  // because a pixel has a width: a single one at (5, 7) gives [5, 7, 6, 8]. Without dark pixels
  // the bounds stay infinite and the comparison fails.
  let [x1, y1, x2, y2] = [Infinity, Infinity, 0, 0]
  for (let index = 0; index < pixels.data.length / 4; index++) {
    // Each pixel takes four bytes, and red alone decides, which is enough for a black box on a
    // light page.
    if (pixels.data[index * 4] > 128) continue
    const [x, y] = [index % pixels.width, Math.floor(index / pixels.width)]
    ;[x1, y1, x2, y2] = [Math.min(x1, x), Math.min(y1, y), Math.max(x2, x + 1), Math.max(y2, y + 1)]
  }
  // The canvas may hold more pixels than it covers in the window: 360 shown at a width of 180 give
  // a scale of 0.5.
  const { left, top, width, height } = canvas.getBoundingClientRect()
  const [scaleX, scaleY] = [width / canvas.width, height / canvas.height]
  return [left + x1 * scaleX, top + y1 * scaleY, left + x2 * scaleX, top + y2 * scaleY]
}

function boxOf(shape: Element | null): number[] {
  // A selector that finds nothing yields a box of zeros, so it shows up as a distance instead of
  // an exception.
  const { left, top, right, bottom } = shape?.getBoundingClientRect() ?? new DOMRect()
  return [left, top, right, bottom]
}

function distance(a: number[], b: number[]): number {
  // The largest gap on any one side: [10, 10, 70, 28] and [10, 11, 70, 28.5] are 1 apart.
  return Math.max(...a.map((value, index) => Math.abs(value - b[index])))
}

test.each([
  { name: 'a plain page', page: {}, markRect: BOX },
  {
    name: 'a cropped page turned by 90',
    page: { cropBox: [20, 30, 170, 240], rotate: 90 },
    markRect: [147, 30, 165, 90],
  },
] as const)(
  'on $name every kind lies on what the engine drew, at every zoom and rotation',
  async ({ page, markRect }) => {
    const app = await openViewer({
      pages: [{ size: [180, 270], rects: [{ box: BOX, color: [0, 0, 0] }], ...page }],
    })
    app.registerAnnotation(AnnotationType.Square, { customType: 'diff-box' })
    // On the turned page this rectangle is 18 by 60 instead of 60 by 18, while the other kinds use
    // `BOX` unchanged on both pages.
    const mark = recordOf('Square', [...markRect], { customType: 'diff-box', identification: true })
    const kinds = ['Square', 'Stamp', 'TextDiff', 'Highlight', 'Line', 'Ink', 'PolyLine', 'Polygon'] as const
    // The copy is made before `insert` receives the original, so later checks compare with a
    // record that nothing has touched.
    const shown = [
      { record: mark, selector: '.widget-content' },
      ...kinds.map((kind) => ({ record: recordOf(kind, BOX), selector: SHAPES[kind] })),
    ].map(({ record, selector }) => ({ record: structuredClone(record), selector, element: insert(app, record) }))
    const strikeOut = insert(app, recordOf('StrikeOut', BOX))

    for (const view of VIEWS) {
      const ink = findInk(await showPage(app, 1, view))
      for (const { record, selector, element } of shown) {
        const what = `${record.customType ?? record.subtype} at ${JSON.stringify(view)}`
        // Drawn edges may be off by a pixel or so, but the record may differ only by rounding.
        // Reading it in each view shows that the conversion to pixels and back loses nothing.
        expect(distance(boxOf(element.container.querySelector(selector)), ink), what).toBeLessThan(1.5)
        expect(distance(element.toJSON().rect, record.rect), what).toBeLessThan(1e-9)
      }
      // The box is wider than high, so the line through its middle runs along its longer side.
      const [x1, y1, x2, y2] = ink
      // For dark bounds of [100, 200, 160, 218] the line is expected at [100, 209, 160, 209];
      // after a quarter turn the height is larger and the line is vertical.
      const middle = x2 - x1 > y2 - y1 ? [x1, (y1 + y2) / 2, x2, (y1 + y2) / 2] : [(x1 + x2) / 2, y1, (x1 + x2) / 2, y2]
      expect(distance(boxOf(strikeOut.container.querySelector('line')), middle)).toBeLessThan(1.5)
    }
  },
)

test('a page that has been zoomed and turned but not yet drawn again still gives its records unchanged', async () => {
  const app = await openViewer()
  await showPage(app, 1, { zoom: 0.75 })
  const records = (['Square', 'Line', 'Ink', 'Polygon'] as const).map((kind) => recordOf(kind, BOX))
  // Copies are inserted, so `records` stays as the expected result.
  const elements = structuredClone(records).map((record) => insert(app, record))
  // No `showPage` follows, so the records are read straight after the update. `toMatchObject` lets
  // elements add fields, but those of the original must come back equal.
  app.pages[0].update({ scale: 3, rotation: 90 })
  expect(elements.map((element) => element.toJSON())).toMatchObject(records)
})

test('a highlight knows the text it covers, on a turned page too', async () => {
  const app = await openViewer({
    pages: [{ lines: ['first line', 'second line', 'third line'], rotate: 90 }],
  })
  await showPage(app, 1, { rotation: 90 })
  // The rectangle is meant for the middle one of three lines, so a word from a neighbouring line
  // fails the test; only white space at the ends is ignored.
  const highlight = insert(app, recordOf('Highlight', [70, 80, 200, 93]))
  expect((await highlight.getText()).trim()).toBe('second line')
})
