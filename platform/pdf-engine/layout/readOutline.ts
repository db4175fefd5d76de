import type { Matrix } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'

const [LINE_TO, BEZIER_TO] = [0, 1]

/**
 * The lines and curves of an outline, those that close a figure too: for each the x and y of its start, its middle and its
 * end, in points of the frame. The matrix leads from the outline's space to the page's.
 */
export function readOutline(
  { raw, heap }: Pdfium,
  { left, top }: PageFrame,
  [a, b, c, d, e, f]: Matrix,
  count: number,
  getSegment: (index: number) => number,
): Float32Array {
  const { cell, HEAPF32 } = heap
  const numbers: number[] = []
  let [startX, startY, x, y] = [0, 0, 0, 0]
  /** The sum of a curve's control points, and how many there were: it takes three of PDFium's segments. */
  let [controls, sumX, sumY] = [0, 0, 0]
  for (let index = 0; index < count; index++) {
    const segment = getSegment(index)
    raw.FPDFPathSegment_GetPoint(segment, cell, cell + 4)
    const [ownX, ownY] = [HEAPF32[cell / 4], HEAPF32[cell / 4 + 1]]
    // rounded as they are stored, so that `isLine` can tell
    const toX = Math.fround(a * ownX + c * ownY + e - left)
    const toY = Math.fround(top - b * ownX - d * ownY - f)
    const type = raw.FPDFPathSegment_GetType(segment)
    if (type === BEZIER_TO && controls < 2) {
      controls += 1
      sumX += toX
      sumY += toY
      continue
    }
    if (type === BEZIER_TO) {
      numbers.push(x, y, (x + 3 * sumX + toX) / 8, (y + 3 * sumY + toY) / 8, toX, toY)
      controls = sumX = sumY = 0
    } else if (type === LINE_TO) {
      numbers.push(x, y, (x + toX) / 2, (y + toY) / 2, toX, toY)
    } else {
      startX = toX
      startY = toY
    }
    x = toX
    y = toY
    if (raw.FPDFPathSegment_GetClose(segment) && (x !== startX || y !== startY)) {
      numbers.push(x, y, (x + startX) / 2, (y + startY) / 2, startX, startY)
      x = startX
      y = startY
    }
  }
  return new Float32Array(numbers)
}
