import { type Matrix, ownSpaceToPage, type PageObject } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { boundsOf } from './boundsOf'
import { boxAroundPoints } from './boxes'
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
  #clips: { outline: Float32Array; box: Box }[] | undefined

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

  /** None where it is not filled. PDFium gives a pattern as a light grey. */
  get fill(): Color | undefined {
    return this.isFilled ? readFill(this.pdfium, this.object.handle) : undefined
  }

  get stroke(): Color | undefined {
    return this.isStroked ? readColor(this.pdfium, this.object.handle, 'FPDFPageObj_GetStrokeColor') : undefined
  }

  /** Its lines and curves, those that close a figure too: for each the x and y of its start, its middle and its end. */
  get segments(): Float32Array {
    const { raw } = this.pdfium
    const { handle } = this.object
    this.#segments ??= this.#readOutline(
      ownSpaceToPage(this.pdfium, this.object),
      raw.FPDFPath_CountSegments(handle),
      (index) => raw.FPDFPath_GetPathSegment(handle, index),
    )
    return this.#segments
  }

  /** The outlines of what it is cut to, in the same way as its own, and the boxes around them. */
  get clips(): { outline: Float32Array; box: Box }[] {
    this.#clips ??= this.#readClips().map((outline) => ({ outline, box: boxAroundPoints(outline) }))
    return this.#clips
  }

  #readClips(): Float32Array[] {
    const { raw } = this.pdfium
    const clip = raw.FPDFPageObj_GetClipPath(this.object.handle)
    const count = clip ? raw.FPDFClipPath_CountPaths(clip) : 0
    return Array.from({ length: Math.max(count, 0) }, (_, index) =>
      this.#readOutline(this.object.toPage, raw.FPDFClipPath_CountPathSegments(clip, index), (segment) =>
        raw.FPDFClipPath_GetPathSegment(clip, index, segment),
      ),
    )
  }

  #readOutline(matrix: Matrix, count: number, getSegment: (index: number) => number): Float32Array {
    const { raw, heap } = this.pdfium
    const { cell, HEAPF32 } = heap
    const [a, b, c, d, e, f] = matrix
    const { left, top } = this.frame
    const numbers: number[] = []
    let [startX, startY, x, y] = [0, 0, 0, 0]
    /** Of a curve, which takes three of PDFium's segments: the sum of its control points, and how many there were. */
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
}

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
