import { ownSpaceToPage, type PageObject } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { boundsOf } from './boundsOf'
import type { Box } from './PageLayout'
import { type Clip, readClips } from './readClips'
import { readOutline } from './readOutline'

/** Red, green, blue and opacity, from 0 to 255. */
export type Color = [red: number, green: number, blue: number, opacity: number]

/** How many numbers `segments` has for each line and curve. */
export const SEGMENT_SIZE = 6

/** A path of an open page. What costs time is read when it is first asked for. Positions are points of the frame. */
export class PaintedPath {
  readonly isFilled: boolean
  readonly isStroked: boolean
  #bounds: Box | undefined
  #segments: Float32Array | undefined
  #clips: Clip[] | undefined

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

  /** Its lines and curves, as `readOutline` gives them. */
  get segments(): Float32Array {
    const { raw } = this.pdfium
    const { handle } = this.object
    this.#segments ??= readOutline(
      this.pdfium,
      this.frame,
      ownSpaceToPage(this.pdfium, this.object),
      raw.FPDFPath_CountSegments(handle),
      (index) => raw.FPDFPath_GetPathSegment(handle, index),
    )
    return this.#segments
  }

  /** What it is cut to. */
  get clips(): Clip[] {
    this.#clips ??= readClips(this.pdfium, this.object, this.frame)
    return this.#clips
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
