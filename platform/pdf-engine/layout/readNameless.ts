import { transformBack } from '../documents/pageObjects'
import type { Pdfium } from '../Pdfium'

/** What some programs write for a character that they do not know. */
const REPLACEMENT = 0xfffd

/** A glyph of which the document does not say what character it is. */
export interface Nameless {
  /** Its number in the font. */
  code: number
  /** Where 0 or the replacement character stands for it: the box of its ink, since the number may be another. */
  outline?: string
}

/** Nothing for a character that the document names. `code` is what PDFium gives for it. */
export function readNameless(
  { raw, heap }: Pdfium,
  textPage: number,
  index: number,
  code: number,
): Nameless | undefined {
  if (raw.FPDFText_HasUnicodeMapError(textPage, index)) return { code }
  if (code !== 0 && code !== REPLACEMENT) return undefined
  const { cell } = heap
  raw.FPDFText_GetCharBox(textPage, index, cell, cell + 8, cell + 16, cell + 24)
  raw.FPDFText_GetCharOrigin(textPage, index, cell + 32, cell + 40)
  const [left, right, bottom, top, x, y] = heap.HEAPF64.subarray(cell / 8, cell / 8 + 6)
  raw.FPDFText_GetMatrix(textPage, index, cell)
  const [a, b, c, d] = heap.floats(cell, 4)
  const em = raw.FPDFText_GetFontSize(textPage, index) / 1000
  const corners = [
    [left, bottom],
    [right, top],
  ].flatMap((corner) => transformBack([a, b, c, d, x, y], corner[0], corner[1]))
  return { code, outline: left < right ? corners.map((value) => Math.round(value / em)).join(' ') : '' }
}
