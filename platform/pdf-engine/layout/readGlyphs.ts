import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { centerX, centerY, heightOf, holdsCenter, toPageFrame, toReadingFrame } from './boxes'
import type { Box, Direction, LayoutChar } from './PageLayout'

/** A character that is not white space, as it stands on the page. */
export interface Glyph extends LayoutChar {
  /** A point on its baseline. */
  x: number
  y: number
  /** Of the baseline, in radians, clockwise. */
  angle: number
  /** Further from its `direction` than a crooked scan would be: a watermark, a label in a chart. */
  isSlanted: boolean
  isInvisible: boolean
  /** What PDFium has before it: a space of the document, a space or a line break that it infers, or nothing. */
  preceding: 'space' | 'inferredSpace' | 'inferredBreak' | 'nothing'
}

/**
 * How far a box reaches above and below the baseline, in em. Fonts declare anything from 0.7 to 4 em of height; one
 * measure for all gives the characters of a line the same top and bottom, and keeps lines from covering each other.
 */
const ASCENT = 0.88
const DESCENT = 0.22
const QUARTER_TURN = Math.PI / 2
const MAX_SKEW = (5 * Math.PI) / 180
const INVISIBLE_MODE = 3
const CONTROL_PICTURES = 0x2400

/** The characters inside the page's visible box, in PDFium's order. */
export function readGlyphs(pdfium: Pdfium, textPage: number, frame: PageFrame): Glyph[] {
  const { raw } = pdfium
  const pageBox: Box = [0, 0, frame.width, frame.height]
  const verticalFonts = findVerticalFonts(pdfium, textPage)
  const count = raw.FPDFText_CountChars(textPage)
  const glyphs: Glyph[] = []
  let preceding: Glyph['preceding'] = 'nothing'

  for (let source = 0; source < count; source++) {
    const text = readChar(pdfium, textPage, source)
    if (!text.trim()) {
      if (!raw.FPDFText_IsGenerated(textPage, source)) preceding = 'space'
      else if (preceding === 'nothing') preceding = text === ' ' ? 'inferredSpace' : 'inferredBreak'
      continue
    }
    const object = raw.FPDFText_GetTextObject(textPage, source)
    const isVertical = verticalFonts.size > 0 && verticalFonts.has(raw.FPDFTextObj_GetFont(object))
    const isInvisible = raw.FPDFTextObj_GetTextRenderMode(object) === INVISIBLE_MODE
    const { box, fontSize, direction, x, y, angle, isSlanted } = measure(pdfium, textPage, source, frame, isVertical)
    if (fontSize > 0 && holdsCenter(pageBox, box)) {
      glyphs.push({ text, box, fontSize, direction, source, x, y, angle, isSlanted, isInvisible, preceding })
    }
    preceding = 'nothing'
    if (isHighSurrogate(raw.FPDFText_GetUnicode(textPage, source)) && text.length === 2) source++
  }
  return glyphs
}

const isHighSurrogate = (code: number) => code >= 0xd800 && code <= 0xdbff

function readChar({ raw }: Pdfium, textPage: number, index: number): string {
  const code = raw.FPDFText_GetUnicode(textPage, index)
  if (code < 0x20) {
    if (raw.FPDFText_IsHyphen(textPage, index)) return '-'
    // A font that does not say what its glyphs mean yields their numbers. They stay distinct, and printable.
    const isWhiteSpace = code >= 0x9 && code <= 0xd && !raw.FPDFText_HasUnicodeMapError(textPage, index)
    return String.fromCharCode(isWhiteSpace ? code : CONTROL_PICTURES + code)
  }
  if (!isHighSurrogate(code)) return code > 0x10ffff ? '\ufffd' : String.fromCodePoint(code).toWellFormed()
  const pair = String.fromCharCode(code, raw.FPDFText_GetUnicode(textPage, index + 1))
  return pair.isWellFormed() ? pair : '\ufffd'
}

/** PDFium does not tell a font's type. Only this one has no font program, not even a substitute. */
function isType3({ api, raw, heap }: Pdfium, textPage: number, index: number): boolean {
  const font = raw.FPDFTextObj_GetFont(raw.FPDFText_GetTextObject(textPage, index))
  return !api.FPDFFont_GetFontData(font, 0, 0, heap.cell) || heap.int(heap.cell) === 0
}

function measure(pdfium: Pdfium, textPage: number, index: number, frame: PageFrame, isVertical: boolean) {
  const { raw, heap } = pdfium
  const { cell } = heap
  raw.FPDFText_GetLooseCharBox(textPage, index, cell)
  raw.FPDFText_GetMatrix(textPage, index, cell + 16)
  raw.FPDFText_GetCharOrigin(textPage, index, cell + 40, cell + 48)
  const declaredSize = raw.FPDFText_GetFontSize(textPage, index)
  const { HEAPF32: floats, HEAPF64: doubles } = heap
  const at = cell / 4
  const { left, top } = frame
  const loose: Box = [floats[at] - left, top - floats[at + 1], floats[at + 2] - left, top - floats[at + 3]]
  const [a, b, c, d] = [floats[at + 4], floats[at + 5], floats[at + 6], floats[at + 7]]
  const x = isVertical ? centerX(loose) : doubles[cell / 8 + 5] - left
  const y = isVertical ? centerY(loose) : top - doubles[cell / 8 + 6]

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
  const isOutOfScale = height > size * 6 || (height > 0 && height < size / 4)
  if (isOutOfScale && isType3(pdfium, textPage, index)) place.fontSize = height
  const [, baseline] = toReadingFrame([x, y, x, y], direction)
  const { fontSize } = place
  place.box = toPageFrame(
    [upright[0], baseline - ASCENT * fontSize, upright[2], baseline + DESCENT * fontSize],
    direction,
  )
  return place
}

/** PDFium does not tell a font's writing mode. It shows where one text object advances across its own baseline. */
function findVerticalFonts({ raw, heap }: Pdfium, textPage: number): Set<number> {
  const { cell } = heap
  const fonts = new Set<number>()
  const count = raw.FPDFText_CountChars(textPage)
  let examined = 0
  for (let index = 1; index < count; index++) {
    const object = raw.FPDFText_GetTextObject(textPage, index)
    if (object === examined || object !== raw.FPDFText_GetTextObject(textPage, index - 1)) continue
    if (raw.FPDFText_IsGenerated(textPage, index) || raw.FPDFText_IsGenerated(textPage, index - 1)) continue
    examined = object
    raw.FPDFText_GetCharOrigin(textPage, index - 1, cell, cell + 8)
    raw.FPDFText_GetCharOrigin(textPage, index, cell + 16, cell + 24)
    raw.FPDFText_GetMatrix(textPage, index, cell + 32)
    const [x1, y1, x2, y2] = heap.HEAPF64.subarray(cell / 8, cell / 8 + 4)
    const [a, b] = heap.floats(cell + 32, 2)
    const along = (x2 - x1) * a + (y2 - y1) * b
    const across = (y2 - y1) * a - (x2 - x1) * b
    if (Math.abs(across) > Math.abs(along) + Math.hypot(a, b)) fonts.add(raw.FPDFTextObj_GetFont(object))
  }
  return fonts
}
