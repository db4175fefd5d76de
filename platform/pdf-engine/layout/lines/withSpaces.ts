import { boxAfter } from '../boxes'
import type { CharLook, LayoutChar } from '../PageLayout'
import type { Glyph } from '../readGlyphs'
import { isRightToLeft, isUnspaced } from '../scripts'
import { median } from '../whiteSpace'
import { emOf, frameBox, gapBetween, WIDE_GAP, WORD_GAP } from './Run'

// In em.
/** Some programs draw an underline as spaces, over a number. PDFium has these behind it, though the next one touches it. */
const LEAST_SPACE = 0.05
const ROUNDING = 0.005

/** One space for each gap between words, however many the document has there, and as wide as the gap. */
export function withSpaces(glyphs: readonly Glyph[], looks: readonly (CharLook[] | undefined)[]): LayoutChar[] {
  const chars: LayoutChar[] = []
  const usualSpace = findUsualSpace(glyphs)
  glyphs.forEach((glyph, index) => {
    const { text, box, fontSize, direction, source, turn, shape, symbolFont } = glyph
    const before = glyphs[index - 1]
    const gap = before ? gapBetween(frameBox(before), frameBox(glyph)) : 0
    if (before && isWordGap(before, glyph, gap / emOf(before, glyph), usualSpace)) {
      const leftmost = frameBox(before)[0] <= frameBox(glyph)[0] ? before : glyph
      const width = Math.max(gap, WORD_GAP * fontSize)
      chars.push({ text: ' ', box: boxAfter(leftmost.box, direction, 0, width), fontSize, direction, source: -1 })
    }
    chars.push({ text, box, fontSize, direction, source, turn, shape, symbolFont, looks: looks[index] })
  })
  return chars
}

/** In em. Of the spaces that a line leaves out PDFium infers most, and overlooks one now and then that is as wide. */
function findUsualSpace(glyphs: readonly Glyph[]): number {
  const spaces = glyphs.flatMap((glyph, index) => {
    const before = glyphs[index - 1]
    if (!before || glyph.preceding !== 'inferredSpace') return []
    const gap = gapBetween(frameBox(before), frameBox(glyph)) / emOf(before, glyph)
    return gap > WORD_GAP ? [gap] : []
  })
  return spaces.length > 0 ? median(spaces) : WIDE_GAP
}

/** A letter may lean over the space behind it, and a dot that leads to a page may touch the next one. */
const isInNumber = (before: Glyph, glyph: Glyph) => /^(?=.*\p{N})\P{L}*$/u.test(before.text + glyph.text)

function isWordGap(before: Glyph, glyph: Glyph, gapInEm: number, usualSpace: number): boolean {
  // Some typesetters follow every Chinese character with a space, and print the next character over it.
  if (isUnspaced(before.text) || isUnspaced(glyph.text))
    return gapInEm > (glyph.preceding === 'space' ? WORD_GAP : WIDE_GAP)
  if (glyph.preceding === 'space' || glyph.preceding === 'inferredSpace')
    // how wide the gaps of a slanted line are is not known
    return gapInEm > LEAST_SPACE || glyph.isSlanted || !isInNumber(before, glyph)
  if (glyph.preceding === 'inferredBreak') return gapInEm > WORD_GAP
  return (
    gapInEm > Math.min(WIDE_GAP, usualSpace - ROUNDING) && !isRightToLeft(before.text) && !isRightToLeft(glyph.text)
  )
}
