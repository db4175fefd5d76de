import { boxAround, centerY, heightOf, toReadingFrame } from '../boxes'
import { isSmallBeside } from '../markLooks'
import type { Box, LayoutChar } from '../PageLayout'
import type { Glyph } from '../readGlyphs'

// All in em.
export const WORD_GAP = 0.15
/** Letter spacing, justified Chinese, and the gap between Chinese and Latin all stay below this. */
export const WIDE_GAP = 0.5
/** Pieces that overlap by more are printed over each other. */
export const MAX_OVERLAP = 0.6
/** Enough for a superscript, too little for the next line. */
const MAX_BASELINE_SHIFT = 0.45
/** Smaller type may be raised by half the size of the text. What is as far below a line may be a line itself. */
const MAX_RISE = 0.55
/** Across a gap, where no superscript belongs. The lines of another column may stand a little higher. */
const MAX_SHIFT_ACROSS_GAP = 0.1
/** The sine of the angle, and no length. */
const MAX_ANGLE_CHANGE = 0.05

/** Glyphs along one baseline. */
export interface Run {
  glyphs: Glyph[]
  /** In the reading frame. */
  box: Box
  hasRightToLeft: boolean
}

export const frameBox = ({ box, direction }: LayoutChar) => toReadingFrame(box, direction)
export const gapBetween = (a: Box, b: Box) => Math.max(b[0] - a[2], a[0] - b[2])
export const emOf = (a: Glyph, b: Glyph) => Math.max(a.fontSize, b.fontSize)
export const lastOf = ({ glyphs }: Run) => glyphs[glyphs.length - 1]

/** How far a glyph stands from another along the baseline. */
export const advanceFrom = ({ x, y, angle }: Glyph, glyph: Glyph) =>
  (glyph.x - x) * Math.cos(angle) + (glyph.y - y) * Math.sin(angle)

export function sharesBaseline(a: Glyph, b: Glyph, isApart = false): boolean {
  const shift = (b.y - a.y) * Math.cos(a.angle) - (b.x - a.x) * Math.sin(a.angle)
  const [upper, lower] = shift > 0 ? [a, b] : [b, a]
  const maxShift = isApart ? MAX_SHIFT_ACROSS_GAP : isSmallBeside(lower, upper) ? MAX_RISE : MAX_BASELINE_SHIFT
  return Math.abs(Math.sin(a.angle - b.angle)) < MAX_ANGLE_CHANGE && Math.abs(shift) < maxShift * emOf(a, b)
}

export function isBorderBetween(before: Box, after: Box, em: number, borders: readonly Box[]): boolean {
  if (after[0] - before[2] < WORD_GAP * em) return false
  const y = centerY(after)
  return borders.some(
    (border) =>
      border[0] >= before[2] && border[2] <= after[0] && border[1] < y && border[3] > y && heightOf(border) > em,
  )
}

export function append(run: Run, next: Run) {
  for (const glyph of next.glyphs) run.glyphs.push(glyph)
  run.box = boxAround([run, next])
  run.hasRightToLeft ||= next.hasRightToLeft
}
