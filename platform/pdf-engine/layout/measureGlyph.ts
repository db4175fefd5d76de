import { type Matrix, transform, transformBack } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { boxBetween, centerX, centerY, heightOf, toPageFrame, toReadingFrame } from './boxes'
import type { Box, Direction } from './PageLayout'

/**
 * How far a box reaches above and below the baseline, in em. Fonts declare anything from 0.7 to 4 em of height; one
 * measure for all gives the characters of a line the same top and bottom, and keeps lines from covering each other.
 */
const ASCENT = 0.88
const DESCENT = 0.22
const QUARTER_TURN = Math.PI / 2
const MAX_SKEW = (5 * Math.PI) / 180

/** What the characters of one text object have in common. */
export interface TextObject {
  handle: number
  /** From the object's own space to that of the page or form that holds it. */
  matrix: Matrix
  isVertical: boolean
  isInvisible: boolean
}

/** The place, size and direction of a character on the page. */
export function measureGlyph(
  pdfium: Pdfium,
  textPage: number,
  index: number,
  { left, top }: PageFrame,
  object: TextObject,
) {
  const { isVertical } = object
  const { matrix, origin, box } = readPlace(pdfium, textPage, index, object)
  const [a, b, c, d] = matrix
  const declaredSize = pdfium.raw.FPDFText_GetFontSize(textPage, index)
  const loose = boxBetween(box[0] - left, top - box[1], box[2] - left, top - box[3])
  const x = isVertical ? centerX(loose) : origin[0] - left
  const y = isVertical ? centerY(loose) : top - origin[1]

  const angle = Math.atan2(-b * declaredSize, a * declaredSize) + (isVertical ? QUARTER_TURN : 0)
  const turns = Math.round(angle / QUARTER_TURN)
  const direction: Direction = ([0, 1, 2, 3] as const)[turns & 3]
  const isSlanted = Math.abs(angle - turns * QUARTER_TURN) > MAX_SKEW
  const size = Math.abs((declaredSize * (a * d - b * c)) / Math.hypot(a, b))
  const place = { box: loose, fontSize: size, direction, x, y, angle, isSlanted }
  if (isVertical || isSlanted) return place

  const upright = toReadingFrame(loose, direction)
  // A Type 3 font scales its glyphs as it likes, so that its size says nothing. Any other only declares a wrong height.
  const height = heightOf(upright)
  const isTooLow = height > 0 && height < size / 4 && !isOutline(pdfium, textPage, index)
  if ((isTooLow || height > size * 6) && isType3(pdfium, object)) place.fontSize = height
  const [, baseline] = toReadingFrame([x, y, x, y], direction)
  const { fontSize } = place
  place.box = toPageFrame(
    [upright[0], baseline - ASCENT * fontSize, upright[2], baseline + DESCENT * fontSize],
    direction,
  )
  return place
}

/**
 * A character's matrix, origin and box in the page's space. For one that the document spells out (/ActualText) PDFium
 * gives the origin and the outline of its text object, both in the space of the form that holds this.
 */
function readPlace({ raw, heap }: Pdfium, textPage: number, index: number, object: TextObject) {
  const { cell } = heap
  raw.FPDFText_GetLooseCharBox(textPage, index, cell)
  raw.FPDFText_GetMatrix(textPage, index, cell + 16)
  raw.FPDFText_GetCharOrigin(textPage, index, cell + 40, cell + 48)
  const { HEAPF32: floats, HEAPF64: doubles } = heap
  const at = cell / 4
  const box: Box = [floats[at], floats[at + 1], floats[at + 2], floats[at + 3]]
  const [e, f] = [floats[at + 8], floats[at + 9]]
  const matrix: Matrix = [floats[at + 4], floats[at + 5], floats[at + 6], floats[at + 7], e, f]
  const origin = [doubles[cell / 8 + 5], doubles[cell / 8 + 6]]

  const isObjectsOwn = origin[0] === object.matrix[4] && origin[1] === object.matrix[5]
  if (!isObjectsOwn || (origin[0] === e && origin[1] === f)) return { matrix, origin, box }
  const carry = (x: number, y: number) => transform(matrix, ...transformBack(object.matrix, x, y))
  return { matrix, origin: [e, f], box: [...carry(box[0], box[1]), ...carry(box[2], box[3])] as Box }
}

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
