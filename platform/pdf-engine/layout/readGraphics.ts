import { OBJECT_TYPE, ownSpaceToPage, type PageObject, pageObjects, transform } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { areaOf, boxBetween, heightOf, widthOf } from './boxes'
import type { Box } from './PageLayout'

const LINE_TO = 0
/** In points: enough to strike out one narrow character. Anything shorter is a corner piece or part of a drawing. */
const MIN_RULE_LENGTH = 2.5
const MAX_RULE_THICKNESS = 6
const MAX_RULE_SLOPE = 1
/** More than any table has; beyond it the page is a drawing, whose lines say nothing about its text. */
const MAX_RULES = 20_000

/** The page's level and upright straight lines, as boxes without thickness. They part cells and strike words out. */
export function readRules(pdfium: Pdfium, page: number, frame: PageFrame): Box[] {
  const rules: Box[] = []
  for (const object of pageObjects(pdfium, page)) {
    if (object.type !== OBJECT_TYPE.path) continue
    for (const line of straightLines(pdfium, object, frame)) {
      const sides = [widthOf(line), heightOf(line)]
      if (Math.min(...sides) <= MAX_RULE_SLOPE && Math.max(...sides) >= MIN_RULE_LENGTH) rules.push(line)
      if (rules.length > MAX_RULES) return []
    }
  }
  return rules
}

function* straightLines(pdfium: Pdfium, path: PageObject, { left, top }: PageFrame): Generator<Box> {
  const { raw, heap } = pdfium
  raw.FPDFPath_GetDrawMode(path.handle, heap.cell, heap.cell + 4)
  const isStroked = heap.int(heap.cell + 4) !== 0
  const matrix = ownSpaceToPage(pdfium, path)
  const bounds = boundsOf(pdfium, path, { left, top })
  // A broad filled shape is shading, often laid behind each line of a cell separately.
  if (!isStroked && Math.min(widthOf(bounds), heightOf(bounds)) >= MAX_RULE_THICKNESS) return

  let from = [0, 0]
  const count = raw.FPDFPath_CountSegments(path.handle)
  for (let index = 0; index < count; index++) {
    const segment = raw.FPDFPath_GetPathSegment(path.handle, index)
    raw.FPDFPathSegment_GetPoint(segment, heap.cell, heap.cell + 4)
    const to = transform(matrix, heap.HEAPF32[heap.cell / 4], heap.HEAPF32[heap.cell / 4 + 1])
    if (raw.FPDFPathSegment_GetType(segment) === LINE_TO) {
      yield boxBetween(from[0] - left, top - from[1], to[0] - left, top - to[1])
    }
    from = to
  }
}

/** The share of the page that images cover; those that overlap count twice. */
export function readImageCoverage(pdfium: Pdfium, page: number, frame: PageFrame): number {
  const { width, height } = frame
  let covered = 0
  for (const object of pageObjects(pdfium, page)) {
    if (object.type !== OBJECT_TYPE.image) continue
    const [x1, y1, x2, y2] = boundsOf(pdfium, object, frame)
    const clip = (value: number, max: number) => Math.min(Math.max(value, 0), max)
    covered += areaOf([clip(x1, width), clip(y1, height), clip(x2, width), clip(y2, height)])
  }
  return covered / (width * height)
}

export function boundsOf(
  { raw, heap }: Pdfium,
  { handle, toPage }: PageObject,
  { left, top }: Pick<PageFrame, 'left' | 'top'>,
) {
  const { cell } = heap
  raw.FPDFPageObj_GetBounds(handle, cell, cell + 4, cell + 8, cell + 12)
  const bounds = heap.floats(cell, 4)
  const [x1, y1] = transform(toPage, bounds[0], bounds[1])
  const [x2, y2] = transform(toPage, bounds[2], bounds[3])
  return boxBetween(x1 - left, top - y1, x2 - left, top - y2)
}
