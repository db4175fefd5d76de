import { sortBy } from 'lodash-es'
import { boxAround, centerX } from '../boxes'
import { isSmallBeside, riseOver } from '../markLooks'
import type { Box } from '../PageLayout'
import type { Glyph } from '../readGlyphs'
import { isRightToLeft } from '../scripts'
import { splitBefore } from '../whiteSpace'
import {
  advanceFrom,
  append,
  emOf,
  frameBox,
  gapBetween,
  isBorderBetween,
  lastOf,
  MAX_OVERLAP,
  type Run,
  sharesBaseline,
  WORD_GAP,
} from './Run'

// All in em.
/** Characters that the document sets one after the other stay in one line across a gap up to this. */
const MAX_GAP_IN_RUN = 2
/** The height of two lines at the usual spacing: within it stands the line that a justified one ends flush with. */
const NEAR = 3.5
/**
 * A sign in larger type, such as a tick, is raised by more. No line stands so close above another, and across a gap, as in a
 * table, another line begins.
 */
const MAX_RISE_BESIDE = 0.8

export function findRuns(glyphs: readonly Glyph[], borders: readonly Box[]): Run[] {
  const runs: Run[] = []
  for (const glyph of glyphs) {
    const next = { glyphs: [glyph], box: frameBox(glyph), hasRightToLeft: isRightToLeft(glyph.text) }
    const run = runs.at(-1)
    if (run && continues(run, next, borders)) append(run, next)
    else runs.push(next)
  }
  return runs
}

function continues(run: Run, next: Run, borders: readonly Box[]): boolean {
  const [last, glyph] = [lastOf(run), next.glyphs[0]]
  if (!sharesBaseline(last, glyph) && !isRaisedBeside(last, glyph)) return false
  const em = emOf(last, glyph)
  const advance = advanceFrom(last, glyph)
  const isBehind = glyph.isSlanted ? advance > -MAX_OVERLAP * em : centerX(next.box) > frameBox(last)[0]
  if (!isBehind && !run.hasRightToLeft && !next.hasRightToLeft) return false
  const gap = glyph.isSlanted ? advance - em : gapBetween(run.box, next.box)
  return gap < MAX_GAP_IN_RUN * em && !isBorderBetween(run.box, next.box, em, borders)
}

/** Whether one of two glyphs without a gap is a raised sign. */
function isRaisedBeside(a: Glyph, b: Glyph): boolean {
  const [small, base] = a.fontSize < b.fontSize ? [a, b] : [b, a]
  const em = base.fontSize
  const rise = riseOver(base, small) / em
  const gap = gapBetween(frameBox(a), frameBox(b)) / em
  const isLevel = a.direction === b.direction && !a.isSlanted && !b.isSlanted
  return (
    isLevel && isSmallBeside(base, small) && rise > 0 && rise < MAX_RISE_BESIDE && gap > -MAX_OVERLAP && gap < WORD_GAP
  )
}

/**
 * Where a font lacks some characters of a line, such as the quotation marks in Chinese text, some programs print those
 * after all the others, into the gaps that these left.
 */
export function joinInterleaved(runs: Run[], borders: readonly Box[]): Run[] {
  const rows = splitBefore(runs, (run, before) => !sharesBaseline(lastOf(before[before.length - 1]), run.glyphs[0]))
  return rows.flatMap((row) => {
    const isInterleaved = row.some((run, index) => index > 0 && run.box[0] < row[index - 1].box[2])
    if (!isInterleaved || row.some(({ glyphs, hasRightToLeft }) => hasRightToLeft || glyphs[0].isSlanted)) return row
    const glyphs = sortBy(
      row.flatMap((run) => run.glyphs),
      (glyph) => frameBox(glyph)[0],
    )
    const follows = new Map(row.flatMap((run) => run.glyphs.slice(1).map((glyph, index) => [glyph, run.glyphs[index]])))
    const coversNext = (glyph: Glyph, index: number) =>
      index + 1 < glyphs.length &&
      follows.get(glyphs[index + 1]) !== glyph &&
      centerX(frameBox(glyphs[index + 1])) < frameBox(glyph)[2]
    if (glyphs.some(coversNext)) return row
    return findRuns(
      glyphs.map((glyph, index) => {
        const before = glyphs[index - 1]
        if (!before || follows.get(glyph) === before) return glyph
        const gap = frameBox(glyph)[0] - frameBox(before)[2]
        return { ...glyph, preceding: gap > WORD_GAP * emOf(before, glyph) ? 'inferredSpace' : 'inferredBreak' }
      }),
      borders,
    )
  })
}

/**
 * A justified line of a few long words has gaps as wide as gutters. It shows in that they are all alike, and that it
 * ends flush with a whole line just above or below it.
 */
export function joinJustified(runs: Run[], borders: readonly Box[]): Run[] {
  const rows = splitBefore(runs, (run, before) => {
    const last = before[before.length - 1]
    return !sharesBaseline(lastOf(last), run.glyphs[0]) || run.box[0] < last.box[2]
  })
  for (const [index, row] of rows.entries()) {
    if (row.length < 2 || !row.every(isWord)) continue
    const em = lastOf(row[0]).fontSize
    const gaps = row.slice(1).map(({ box }, before) => gapBetween(row[before].box, box))
    const [, top, right] = boxAround(row)
    const isFlush = ([{ box }, other]: Run[]) =>
      !other && box[0] < row[0].box[2] && Math.abs(box[2] - right) < WORD_GAP * em && Math.abs(box[1] - top) < NEAR * em
    if (Math.max(...gaps) - Math.min(...gaps) > WORD_GAP * em) continue
    if (!rows.slice(Math.max(0, index - 2), index + 3).some(isFlush)) continue
    if (row.slice(1).some(({ box }, before) => isBorderBetween(row[before].box, box, em, borders))) continue
    for (const run of row.splice(1)) append(row[0], run)
  }
  return rows.flat()
}

const isWord = ({ glyphs }: Run) =>
  glyphs.some(({ text }) => /\p{sc=Latin}/u.test(text)) &&
  glyphs.slice(1).every(({ preceding }) => preceding === 'nothing')
