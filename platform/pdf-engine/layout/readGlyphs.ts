import { memoize } from 'lodash-es'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { areaOf, boxAround, holdsCenter } from './boxes'
import { findVerticalFonts } from './findVerticalFonts'
import { joinAccents } from './joinAccents'
import { measureGlyph, readTextObject, type TextObject } from './measureGlyph'
import type { Box, LayoutChar } from './PageLayout'
import { type Nameless, readNameless } from './readNameless'
import { toIdeograph } from './toIdeograph'

/** A character that is not white space, as it stands on the page. */
export interface Glyph extends LayoutChar {
  /** A point on its baseline. */
  x: number
  y: number
  /** The baseline's angle in radians, clockwise. */
  angle: number
  /** It is turned further from its `direction` than a crooked scan would be: a watermark, a label in a chart. */
  isSlanted: boolean
  isInvisible: boolean
  /** The handle of its text object. */
  object: number
  nameless?: Nameless
  /** What PDFium has before it: a space of the document, a space or a line break that it infers, or nothing. */
  preceding: 'space' | 'inferredSpace' | 'inferredBreak' | 'nothing'
}

const CONTROL_PICTURES = 0x2400
const SOFT_HYPHEN = '\u00ad'
/** Where a word may break or not, and which way it runs. Nothing is drawn for these, but some fonts give them a width. */
const UNSEEN = /[\u200b\u200e\u200f\u202a-\u202e\u2060\u2066-\u2069\ufeff]/
/** Google Docs puts these around words, and PDFium infers no space beside them. */
const AROUND_WORDS = /[\u200b\u202c\u202d]/
/** In em. No letter is as narrow. */
const HAIR = 0.1

/** The characters inside the page's visible box, in PDFium's order. */
export function readGlyphs(pdfium: Pdfium, textPage: number, frame: PageFrame): Glyph[] {
  const { raw } = pdfium
  const pageBox: Box = [0, 0, frame.width, frame.height]
  const verticalFonts = findVerticalFonts(pdfium, textPage)
  const fontNameOf = memoize((object: number) => readFontName(pdfium, object))
  const count = raw.FPDFText_CountChars(textPage)
  const glyphs: Glyph[] = []
  let object: TextObject | undefined
  let preceding: Glyph['preceding'] = 'nothing'

  for (let source = 0; source < count; source++) {
    const code = raw.FPDFText_GetUnicode(textPage, source)
    const nameless = readNameless(pdfium, textPage, source, code)
    const text = readChar(pdfium, textPage, source, code, nameless !== undefined)
    if (!text.trim()) {
      if (!raw.FPDFText_IsGenerated(textPage, source)) preceding = 'space'
      else if (preceding === 'nothing') preceding = text === ' ' ? 'inferredSpace' : 'inferredBreak'
      continue
    }
    const handle = raw.FPDFText_GetTextObject(textPage, source)
    if (handle !== object?.handle) {
      const isVertical = verticalFonts.size > 0 && verticalFonts.has(raw.FPDFTextObj_GetFont(handle))
      object = readTextObject(pdfium, textPage, source, handle, isVertical)
    }
    const { direction, angle, isSlanted, isInvisible } = object
    const { box: own, fontSize, x, y } = measureGlyph(pdfium, textPage, source, frame, object)
    const last = glyphs.at(-1)
    // PDFium cuts the box of a ligature into letters from the left, though upside down they are read from the right
    const isCut = direction === 2 && last?.x === x && last.y === y
    const box = isCut ? Object.assign(last.box, boxAround([last, { box: own }])) : own
    const area = areaOf(box)
    const isUnseen = UNSEEN.test(text)
      ? area < HAIR * fontSize ** 2
      : area === 0 && isBlank(pdfium, textPage, source, text)
    if (fontSize > 0 && !isUnseen && holdsCenter(pageBox, box)) {
      glyphs.push({
        text: text === SOFT_HYPHEN ? '-' : text,
        box,
        fontSize,
        direction,
        source,
        x,
        y,
        angle,
        isSlanted,
        isInvisible,
        object: handle,
        nameless,
        symbolFont: isSymbol(code) ? fontNameOf(handle) : undefined,
        preceding,
      })
    }
    if (!isUnseen) preceding = 'nothing'
    else if (preceding === 'nothing' && AROUND_WORDS.test(text)) preceding = 'inferredBreak'
    if (isHighSurrogate(code) && text.length === 2) source++
  }
  return joinAccents(glyphs)
}

/**
 * Whether a font draws nothing for a character without a width: a soft hyphen inside a line, or what macOS stores as "!"
 * before a page's number. What changes the look of the sign before it counts.
 */
function isBlank({ raw, heap }: Pdfium, textPage: number, index: number, text: string): boolean {
  const { cell } = heap
  raw.FPDFText_GetCharBox(textPage, index, cell, cell + 8, cell + 16, cell + 24)
  const [left, right] = heap.HEAPF64.subarray(cell / 8, cell / 8 + 2)
  return left === right && !/\p{M}/u.test(text)
}

/** Whether it is one of Unicode's private characters that symbol fonts use. */
const isSymbol = (code: number) => code >= 0xf020 && code <= 0xf0ff

function readFontName({ api, raw, heap }: Pdfium, object: number): string {
  const font = raw.FPDFTextObj_GetFont(object)
  return heap.ask((buffer, size) => api.FPDFFont_GetBaseFontName(font, buffer, size), 'utf-8')
}

const isHighSurrogate = (code: number) => code >= 0xd800 && code <= 0xdbff

function readChar({ raw }: Pdfium, textPage: number, index: number, code: number, isNameless: boolean): string {
  if (code <= 0x20) {
    if (raw.FPDFText_IsHyphen(textPage, index)) return '-'
    // the numbers of nameless glyphs stay distinct, and printable
    return String.fromCharCode(isNameless || !isWhiteSpace(code) ? CONTROL_PICTURES + code : code)
  }
  if (!isHighSurrogate(code)) return code > 0x10ffff ? '\ufffd' : charOf(code)
  const pair = String.fromCharCode(code, raw.FPDFText_GetUnicode(textPage, index + 1))
  return pair.isWellFormed() ? pair : '\ufffd'
}

/** Characters by their codes. A long text has more of them than of anything else, so equal ones share a string. */
const knownChars = new Map<number, string>()

function charOf(code: number): string {
  const char = knownChars.get(code) ?? toIdeograph(String.fromCodePoint(code).toWellFormed())
  knownChars.set(code, char)
  return char
}

const isWhiteSpace = (code: number) => code === 0x20 || (code >= 0x9 && code <= 0xd)
