import type { WholePageOptions } from '../../EngineBindings'
import type { Pdfium } from '../../Pdfium'
import type { Glyph } from '../readGlyphs'
import { takeDigest } from './takeDigest'

/** In points, drawn at a pixel each: enough to tell any two characters of a font apart. */
const SIZE = 48
/** In the unit of `SIZE`. A shape's height above the baseline is told no finer: drivers round it in their own ways. */
const PLACE = 8
/** Unicode's private characters have no meaning that a stand-in could be taken for. */
const FIRST_STAND_IN = 0xf0000
/** So many fonts are kept for the next pages. Some drivers write new fonts for each page, which would fill the memory. */
const MAX_KEPT_FONTS = 30

/**
 * Some printer drivers write fonts that do not say what their glyphs mean. Their numbers count the characters of that one
 * document, so such glyphs get their shape instead, which is the same wherever the same font is used.
 */
export function readShapes(
  pdfium: Pdfium,
  doc: number,
  glyphs: readonly Glyph[],
  { digest, standIns, namelessFonts }: WholePageOptions,
): readonly Glyph[] {
  if (glyphs.every(({ nameless }) => !nameless)) return glyphs
  if (namelessFonts.size > MAX_KEPT_FONTS) releaseFonts(pdfium, namelessFonts)
  const fontOf = ({ object }: Glyph) => pdfium.raw.FPDFTextObj_GetFont(object)
  /** What stands under the number 0 in each font. */
  const zeros = new Map<number, Set<string>>()
  for (const glyph of glyphs) {
    const { code, outline } = glyph.nameless ?? {}
    if (code === 0 && outline !== undefined)
      zeros.set(fontOf(glyph), (zeros.get(fontOf(glyph)) ?? new Set()).add(outline))
  }
  const named: Glyph[] = []
  let isAfterSpace = false
  for (const glyph of glyphs) {
    const shape = glyph.nameless && shapeOf(glyph, glyph.nameless)
    if (shape !== '') {
      if (shape) Object.assign(glyph, { shape, text: standInFor(shape) })
      if (isAfterSpace) glyph.preceding = 'space'
      named.push(glyph)
    }
    isAfterSpace = shape === ''
  }
  return named

  function shapeOf(glyph: Glyph, { code, outline }: NonNullable<Glyph['nameless']>) {
    const font = fontOf(glyph)
    // fonts may well be numbered from 0, but one number is one glyph
    if (outline !== undefined && (code !== 0 || zeros.get(font)?.size !== 1)) return outline
    const { text, shapes } = namelessFonts.get(font) ?? keepFont(font)
    if (!shapes.has(code)) shapes.set(code, drawGlyph(pdfium, doc, text, code, digest))
    return shapes.get(code)
  }

  function keepFont(font: number) {
    const kept = { text: pdfium.api.FPDFPageObj_CreateTextObj(doc, font, SIZE), shapes: new Map() }
    namelessFonts.set(font, kept)
    return kept
  }

  function standInFor(shape: string): string {
    const standIn = standIns.get(shape) ?? String.fromCodePoint(FIRST_STAND_IN + standIns.size)
    standIns.set(shape, standIn)
    return standIn
  }
}

export function releaseFonts({ api }: Pdfium, fonts: WholePageOptions['namelessFonts']): void {
  for (const { text } of fonts.values()) api.FPDFPageObj_Destroy(text)
  fonts.clear()
}

/** Empty for a space. Nothing for a font that is not in the document: its own numbers are all that there is. */
function drawGlyph(
  pdfium: Pdfium,
  doc: number,
  text: number,
  code: number,
  digest: WholePageOptions['digest'],
): string | undefined {
  const { api, raw, heap } = pdfium
  if (api.FPDFFont_GetIsEmbedded(raw.FPDFTextObj_GetFont(text)) !== 1) return undefined
  heap.setInts(heap.cell, [code])
  api.FPDFText_SetCharcodes(text, heap.cell, 1)
  api.FPDFPageObj_GetBounds(text, heap.cell, heap.cell + 4, heap.cell + 8, heap.cell + 12)
  const [, bottom] = heap.floats(heap.cell, 4)
  const shape = takeDigest(pdfium, api.FPDFTextObj_GetRenderedBitmap(doc, 0, text, 1), digest)
  // a comma and an apostrophe differ by their place only
  return shape ? `${Math.round(bottom / PLACE)} ${shape}` : ''
}
