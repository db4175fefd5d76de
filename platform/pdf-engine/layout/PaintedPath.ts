import { ownSpaceToPage, type PageObject, transform } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { boundsOf } from './boundsOf'
import type { Box } from './PageLayout'

/** Red, green, blue and opacity, from 0 to 255. */
export type Color = [red: number, green: number, blue: number, opacity: number]

const [LINE_TO, BEZIER_TO] = [0, 1]
/** How many numbers `segments` has for each line and curve. */
export const SEGMENT_SIZE = 6

/** A path of an open page. What costs time is read when it is first asked for. Positions are points of the frame. */
export class PaintedPath {
  readonly isFilled: boolean
  readonly isStroked: boolean
  #bounds: Box | undefined
  #segments: Float32Array | undefined

  constructor(
    private readonly pdfium: Pdfium,
    readonly object: PageObject,
    private readonly frame: PageFrame,
  ) {
    const { raw, heap } = pdfium
    raw.FPDFPath_GetDrawMode(object.handle, heap.cell, heap.cell + 4)
    this.isFilled = heap.int(heap.cell) !== 0
    this.isStroked = heap.int(heap.cell + 4) !== 0
  }

  /** With the width of its line. */
  get bounds(): Box {
    this.#bounds ??= boundsOf(this.pdfium, this.object, this.frame)
    return this.#bounds
  }

  /** None where it is not filled, or has a pattern. */
  get fill(): Color | undefined {
    return this.isFilled ? readFill(this.pdfium, this.object.handle) : undefined
  }

  get stroke(): Color | undefined {
    return this.isStroked ? readColor(this.pdfium, this.object.handle, 'FPDFPageObj_GetStrokeColor') : undefined
  }

  /** Its lines and curves, those that close a figure too: for each the x and y of its start, its middle and its end. */
  get segments(): Float32Array {
    this.#segments ??= this.#readSegments()
    return this.#segments
  }

  #readSegments(): Float32Array {
    const { raw, heap } = this.pdfium
    const { cell } = heap
    const { handle } = this.object
    const matrix = ownSpaceToPage(this.pdfium, this.object)
    const count = raw.FPDFPath_CountSegments(handle)
    const numbers: number[] = []
    let [startX, startY, x, y] = [0, 0, 0, 0]
    let controls: number[] = []
    const draw = (middleX: number, middleY: number, endX: number, endY: number) => {
      numbers.push(x, y, middleX, middleY, endX, endY)
      x = endX
      y = endY
    }
    for (let index = 0; index < count; index++) {
      const segment = raw.FPDFPath_GetPathSegment(handle, index)
      raw.FPDFPathSegment_GetPoint(segment, cell, cell + 4)
      const point = transform(matrix, heap.HEAPF32[cell / 4], heap.HEAPF32[cell / 4 + 1])
      // rounded as they are stored, so that `isLine` can tell
      const toX = Math.fround(point[0] - this.frame.left)
      const toY = Math.fround(this.frame.top - point[1])
      const type = raw.FPDFPathSegment_GetType(segment)
      if (type === LINE_TO) {
        draw((x + toX) / 2, (y + toY) / 2, toX, toY)
      } else if (type !== BEZIER_TO) {
        startX = x = toX
        startY = y = toY
      } else if (controls.length < 4) {
        controls.push(toX, toY)
      } else {
        const [x1, y1, x2, y2] = controls
        controls = []
        draw((x + 3 * (x1 + x2) + toX) / 8, (y + 3 * (y1 + y2) + toY) / 8, toX, toY)
      }
      if (raw.FPDFPathSegment_GetClose(segment) && (x !== startX || y !== startY)) {
        draw((x + startX) / 2, (y + startY) / 2, startX, startY)
      }
    }
    return Float32Array.from(numbers)
  }
}

/** None where the object is filled with a pattern. */
export const readFill = (pdfium: Pdfium, object: number) => readColor(pdfium, object, 'FPDFPageObj_GetFillColor')

function readColor(
  { raw, heap }: Pdfium,
  object: number,
  read: 'FPDFPageObj_GetFillColor' | 'FPDFPageObj_GetStrokeColor',
): Color | undefined {
  const { cell, HEAP32 } = heap
  const at = cell / 4
  if (!raw[read](object, cell, cell + 4, cell + 8, cell + 12)) return undefined
  return [HEAP32[at], HEAP32[at + 1], HEAP32[at + 2], HEAP32[at + 3]]
}

/** Whether the segment that begins at this index is no curve. */
export const isLine = (segments: Float32Array, at: number) =>
  segments[at + 2] === Math.fround((segments[at] + segments[at + 4]) / 2) &&
  segments[at + 3] === Math.fround((segments[at + 1] + segments[at + 5]) / 2)
