import { type Matrix, ownMatrix, transform, transformBack } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { boxBetween, centerX, centerY, heightOf, toPageFrame, toReadingFrame } from './boxes'
import type { Box, Direction } from './PageLayout'

/**
 * How far a box reaches above and below the baseline, in em. Fonts declare anything from 0.7 to 4 em of height; one
 * measure for all gives the characters of a line the same top and bottom, and keeps lines from covering each other.
 */
const ASCENT = 0.88
export const DESCENT = 0.22
const QUARTER_TURN = Math.PI / 2
const MAX_SKEW = (5 * Math.PI) / 180

/** What the characters of one text object have in common. */
export interface TextObject {
  handle: number
  isVertical: boolean
  isInvisible: boolean
  /** From the object's own space to that of the page or form that holds it, and to the page's. */
  toHolder: Matrix
  toPage: Matrix
  /** In points as drawn. */
  fontSize: number
  direction: Direction
  /** The baseline's angle in radians, clockwise. */
  angle: number
  isSlanted: boolean
  /** How far its letters lean forward, as a share of their height: some programs make italics so. */
  lean: number
}

const INVISIBLE_MODE = 3

/** The text object of a character. */
export function readTextObject(
  pdfium: Pdfium,
  textPage: number,
  index: number,
  handle: number,
  isVertical: boolean,
): TextObject {
  const { raw, heap } = pdfium
  const toHolder = ownMatrix(pdfium, handle)
  raw.FPDFText_GetMatrix(textPage, index, heap.cell)
  const [a, b, c, d, e, f] = heap.floats(heap.cell, 6)
  const declaredSize = raw.FPDFText_GetFontSize(textPage, index)
  const angle = Math.atan2(-b * declaredSize, a * declaredSize) + (isVertical ? QUARTER_TURN : 0)
  const turns = Math.round(angle / QUARTER_TURN)
  return {
    handle,
    isVertical,
    isInvisible: raw.FPDFTextObj_GetTextRenderMode(handle) === INVISIBLE_MODE,
    toHolder,
    toPage: [a, b, c, d, e, f],
    fontSize: Math.abs((declaredSize * (a * d - b * c)) / Math.hypot(a, b)),
    direction: ([0, 1, 2, 3] as const)[turns & 3],
    angle,
    isSlanted: Math.abs(angle - turns * QUARTER_TURN) > MAX_SKEW,
    lean: (a * c + b * d) / (a * d - b * c) || 0,
  }
}

/** The place and size of a character on the page; x and y are a point on its baseline. */
export function measureGlyph(
  pdfium: Pdfium,
  textPage: number,
  index: number,
  frame: PageFrame,
  object: TextObject,
): { box: Box; fontSize: number; x: number; y: number } {
  const { isVertical, isSlanted, direction, fontSize: size } = object
  const { box: loose, x, y } = readPlace(pdfium, textPage, index, frame, object)
  if (isVertical) return { box: loose, fontSize: size, x: centerX(loose), y: centerY(loose) }
  if (isSlanted) return { box: loose, fontSize: size, x, y }

  const upright = toReadingFrame(loose, direction)
  // A Type 3 font scales its glyphs as it likes, so that its size says nothing. Any other only declares a wrong height.
  const height = heightOf(upright)
  const isTooLow = height > 0 && height < size / 4 && !isOutline(pdfium, textPage, index)
  const fontSize = (isTooLow || height > size * 6) && isType3(pdfium, object) ? height : size
  const baseline = [y, -x, -y, x][direction]
  const [left, right] = withoutLean(upright, baseline, object.lean)
  const box: Box = [left, baseline - ASCENT * fontSize, right, baseline + DESCENT * fontSize]
  return { box: toPageFrame(box, direction), fontSize, x, y }
}

/** From where to where a character takes up its line. What leans forward reaches out above the next one. */
function withoutLean([left, top, right, bottom]: Box, baseline: number, lean: number): [left: number, right: number] {
  const [above, below] = [lean * (baseline - top), lean * (bottom - baseline)]
  const own: [number, number] = [left + Math.max(below, -above), right - Math.max(above, -below)]
  return own[0] < own[1] ? own : [left, right]
}

/**
 * A character's origin and box. For one that the document spells out (/ActualText) PDFium gives those of its text object,
 * in the space of the form that holds this.
 */
function readPlace(
  { raw, heap }: Pdfium,
  textPage: number,
  index: number,
  { left, top }: PageFrame,
  object: TextObject,
): { box: Box; x: number; y: number } {
  const { cell } = heap
  raw.FPDFText_GetLooseCharBox(textPage, index, cell)
  raw.FPDFText_GetCharOrigin(textPage, index, cell + 16, cell + 24)
  const { HEAPF32: floats, HEAPF64: doubles } = heap
  const at = cell / 4
  const [x, y] = [doubles[at / 2 + 2], doubles[at / 2 + 3]]
  const { toHolder, toPage } = object
  const isObjectsOwn = x === toHolder[4] && y === toHolder[5]
  if (!isObjectsOwn || (x === toPage[4] && y === toPage[5])) {
    const box = boxBetween(floats[at] - left, top - floats[at + 1], floats[at + 2] - left, top - floats[at + 3])
    return { box, x: x - left, y: top - y }
  }
  const [x1, y1] = carryToPage(object, floats[at], floats[at + 1])
  const [x2, y2] = carryToPage(object, floats[at + 2], floats[at + 3])
  return { box: boxBetween(x1 - left, top - y1, x2 - left, top - y2), x: toPage[4] - left, y: top - toPage[5] }
}

const carryToPage = ({ toHolder, toPage }: TextObject, x: number, y: number) =>
  transform(toPage, ...transformBack(toHolder, x, y))

/** PDFium does not tell a font's type. Only this one has no font program, not even a substitute. */
function isType3({ api, raw, heap }: Pdfium, { handle }: TextObject): boolean {
  return !api.FPDFFont_GetFontData(raw.FPDFTextObj_GetFont(handle), 0, 0, heap.cell) || heap.int(heap.cell) === 0
}

/** Whether a character's box is that of its ink, which is flat for a dash or 一, whatever the font's size. */
function isOutline({ raw, heap }: Pdfium, textPage: number, index: number): boolean {
  const { cell } = heap
  raw.FPDFText_GetCharBox(textPage, index, cell, cell + 8, cell + 16, cell + 24)
  raw.FPDFText_GetLooseCharBox(textPage, index, cell + 32)
  const { HEAPF32: floats, HEAPF64: doubles } = heap
  return doubles[cell / 8 + 2] === floats[cell / 4 + 11] && doubles[cell / 8 + 3] === floats[cell / 4 + 9]
}
