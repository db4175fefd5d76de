import { sortBy } from 'lodash-es'
import { boxAround, centerX, centerY } from '../boxes'
import type { Stroke } from '../joinRules'
import { riseOver } from '../markLooks'
import type { Box } from '../PageLayout'
import type { Glyph } from '../readGlyphs'
import { append, frameBox, isBorderBetween, lastOf, type Run, sharesBaseline, WIDE_GAP } from './Run'

/** How much larger than a form's type may be what somebody writes into it. A watermark is larger. */
const LARGEST_ENTRY = 2

/** What a form has where something is to be written. */
const isBlankSign = ({ text }: Glyph) => /^[_.…]$/.test(text)

/** Whether a text within a line stands only where that leaves room, or on its blanks: somebody filled in a form. */
export function fillsGaps(run: Run, line: Run): boolean {
  const isPlain = ({ glyphs, hasRightToLeft }: Run) => !hasRightToLeft && !glyphs[0].isSlanted
  if (!isPlain(run) || !isPlain(line) || run.glyphs.every(isBlankSign)) return false
  if (run.glyphs[0].fontSize > LARGEST_ENTRY * lastOf(line).fontSize) return false
  const texts = line.glyphs.filter((glyph) => !isBlankSign(glyph)).map(frameBox)
  const covers = (a: Box, b: Box) => a[0] < centerX(b) && centerX(b) < a[2]
  return run.glyphs.map(frameBox).every((box) => !texts.some((text) => covers(text, box) || covers(box, text)))
}

/** Whoever fills in a form writes a little above or below its own text: that is no exponent. The smaller "2" of "m²" is. */
function level(run: Run, { glyphs: [base] }: Run) {
  const [largest] = sortBy(run.glyphs, ({ fontSize }) => -fontSize)
  const rise = riseOver(base, largest)
  const [x, y] = [rise * Math.sin(base.angle), rise * Math.cos(base.angle)]
  run.glyphs = run.glyphs.map((glyph) => ({ ...glyph, x: glyph.x - x, y: glyph.y + y }))
}

/** Puts a text where it stands in a line, and behind the blank that it stands on. */
export function fillIn(line: Run, run: Run) {
  level(run, line)
  const places = new Map(run.glyphs.map((glyph) => [glyph, centerX(frameBox(glyph))]))
  line.glyphs.forEach((glyph, index) => {
    const before = line.glyphs[index - 1]
    const startsBlank = !before || !isBlankSign(before) || !isBlankSign(glyph)
    places.set(glyph, startsBlank ? centerX(frameBox(glyph)) : (places.get(before) ?? 0))
  })
  const own = new Set(run.glyphs)
  line.glyphs = sortBy([...line.glyphs, ...run.glyphs], (glyph) => places.get(glyph)).map((glyph, index, sorted) =>
    index > 0 && own.has(glyph) !== own.has(sorted[index - 1]) ? { ...glyph, preceding: 'inferredBreak' } : glyph,
  )
  line.box = boxAround([line, run])
}

/** What stands before, on and behind a line to write on is one text. */
export function joinOverBlanks(lines: Run[], levelRules: readonly Stroke[], borders: readonly Box[]): Run[] {
  // in a table all of a row stands on lines, also where each column has its own
  const labels = new Set(lines.filter((line) => goesBeyond(line, levelRules)))
  const joined = new Set<Run>()
  for (const rule of levelRules) {
    const pieces = lines.filter((line) => isAtRule(line, rule) && !joined.has(line))
    // what is beside a merged cell ends there too, but a table's lines lie below the letters
    const label = pieces.find((piece) => labels.has(piece) && rule.at < piece.box[3])
    if (!label) continue
    for (const piece of pieces)
      if (!labels.has(piece) && sharesBaseline(label.glyphs[0], piece.glyphs[0])) level(piece, label)
    sortBy(pieces, ({ box }) => box[0]).reduce((before, piece) => {
      const [first] = piece.glyphs
      const isBehind = before.box[2] < piece.box[0] && sharesBaseline(lastOf(before), first)
      if (!isBehind || isBorderBetween(before.box, piece.box, first.fontSize, borders)) return piece
      piece.glyphs[0] = { ...first, preceding: 'inferredBreak' }
      append(before, piece)
      joined.add(piece)
      return before
    })
  }
  return lines.filter((line) => !joined.has(line))
}

/** Whether a text stands on a line, or ends or begins beside it. */
function isAtRule({ box, glyphs: [{ fontSize }] }: Run, { at, from, to }: Stroke): boolean {
  const reach = WIDE_GAP * fontSize
  return at > centerY(box) && at < box[3] + reach && box[2] > from - reach && box[0] < to + reach
}

/** Whether a text begins or ends where no line is below it. */
function goesBeyond(run: Run, rules: readonly Stroke[]): boolean {
  const own = rules.filter((rule) => isAtRule(run, rule))
  const ends = [run.glyphs[0], lastOf(run)].map((glyph) => centerX(frameBox(glyph)))
  return ends.some((x) => !own.some(({ from, to }) => from < x && x < to))
}
