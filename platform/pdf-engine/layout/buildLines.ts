import { sortBy } from 'lodash-es'
import { boxAfter, boxAround, centerX, centerY, heightOf, toReadingFrame, widthOf } from './boxes'
import { closeLeaders } from './closeLeaders'
import { joinRules, type Stroke } from './joinRules'
import { isSmallBeside, markLooks, riseOver } from './markLooks'
import type { Box, CharLook, LayoutChar, LayoutLine } from './PageLayout'
import type { Glyph } from './readGlyphs'
import { isRightToLeft, isUnspaced } from './scripts'
import { MAX_GAP_BETWEEN_RUNS, median, NARROWEST_GUTTER, splitBefore } from './whiteSpace'

/** How much larger than a form's type may be what somebody writes into it. A watermark is larger. */
const LARGEST_ENTRY = 2

// All in em.
/** Characters that the document sets one after the other stay in one line across a gap up to this. */
const MAX_GAP_IN_RUN = 2
/** The height of two lines at the usual spacing: within it stands the line that a justified one ends flush with. */
const NEAR = 3.5
/** Enough for a superscript, too little for the next line. */
const MAX_BASELINE_SHIFT = 0.45
/** Smaller type may be raised by half the size of the text. What is as far below a line may be a line itself. */
const MAX_RISE = 0.55
/**
 * A sign in larger type, such as a tick, is raised by more. No line stands so close above another, and across a gap, as in a
 * table, another line begins.
 */
const MAX_RISE_BESIDE = 0.8
/** Across a gap, where no superscript belongs. The lines of another column may stand a little higher. */
const MAX_SHIFT_ACROSS_GAP = 0.1
/** Pieces that overlap by more are printed over each other. */
const MAX_OVERLAP = 0.6
const WORD_GAP = 0.15
/** Letter spacing, justified Chinese, and the gap between Chinese and Latin all stay below this. */
const WIDE_GAP = 0.5
/** Some programs draw an underline as spaces, over a number. PDFium has these behind it, though the next one touches it. */
const LEAST_SPACE = 0.05
const ROUNDING = 0.005
const MAX_ANGLE_CHANGE = 0.05

/** Glyphs along one baseline. */
interface Run {
  glyphs: Glyph[]
  /** In the reading frame. */
  box: Box
  hasRightToLeft: boolean
}

/**
 * Gathers glyphs of one direction into lines. PDFium's order is trusted only from one character to the next on a
 * baseline; between lines it changes with the page's rotation. `rules` and `strikes` are in the reading frame.
 */
export function buildLines(glyphs: readonly Glyph[], rules: readonly Box[], strikes: readonly Box[]): LayoutLine[] {
  const borders = rules.filter((rule) => widthOf(rule) <= rule[3] - rule[1])
  const runs = joinInterleaved(findRuns(glyphs, borders), borders)
  const lines = joinOverBlanks(joinRuns(joinJustified(runs, borders), borders), joinRules(rules).level, borders)
  lines.forEach(sortSlanted)
  return lines.map(({ glyphs, box }) =>
    toLine(withSpaces(closeLeaders(arrangeTurns(glyphs)), markLooks(glyphs, box, strikes))),
  )
}

function usualSize(chars: readonly LayoutChar[]): number {
  const sizes = chars.map(({ fontSize }) => fontSize).sort((a, b) => a - b)
  return sizes[sizes.length >> 1]
}

export function toLine(chars: LayoutChar[]): LayoutLine {
  const [{ direction, fontSize }] = chars
  const isEven = chars.every((char) => char.fontSize === fontSize)
  return { box: boxAround(chars), direction, fontSize: isEven ? fontSize : usualSize(chars), chars }
}

const frameBox = ({ box, direction }: LayoutChar) => toReadingFrame(box, direction)
const gapBetween = (a: Box, b: Box) => Math.max(b[0] - a[2], a[0] - b[2])
const emOf = (a: Glyph, b: Glyph) => Math.max(a.fontSize, b.fontSize)
const lastOf = ({ glyphs }: Run) => glyphs[glyphs.length - 1]

function findRuns(glyphs: readonly Glyph[], borders: readonly Box[]): Run[] {
  const runs: Run[] = []
  for (const glyph of glyphs) {
    const next = { glyphs: [glyph], box: frameBox(glyph), hasRightToLeft: isRightToLeft(glyph.text) }
    const run = runs.at(-1)
    if (run && continues(run, next, borders)) append(run, next)
    else runs.push(next)
  }
  return runs
}

/** How far a glyph stands from another along the baseline. */
const advanceFrom = ({ x, y, angle }: Glyph, glyph: Glyph) =>
  (glyph.x - x) * Math.cos(angle) + (glyph.y - y) * Math.sin(angle)

/** PDFium exchanges some neighbours, one of them narrow, where text is slanted and its page turned. */
function sortSlanted(run: Run): void {
  const [first] = run.glyphs
  if (!first.isSlanted || run.hasRightToLeft) return
  const sorted = run.glyphs.toSorted((a, b) => advanceFrom(first, a) - advanceFrom(first, b))
  const isInPlace = (index: number) => sorted[index] === run.glyphs[index]
  run.glyphs = sorted.map((glyph, index) =>
    isInPlace(index) && (index === 0 || isInPlace(index - 1)) ? glyph : { ...glyph, preceding: 'inferredBreak' },
  )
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

/**
 * Where a font lacks some characters of a line, such as the quotation marks in Chinese text, some programs print those
 * after all the others, into the gaps that these left.
 */
function joinInterleaved(runs: Run[], borders: readonly Box[]): Run[] {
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
 * Gives letters without a gap between them the turns in which they were written in their own order: they are one text, also
 * where a font lacks some of them, which are written before or after the others.
 */
function arrangeTurns(glyphs: Glyph[]): Glyph[] {
  // what is printed over a text is of another size
  const areApart = (before: Glyph, glyph: Glyph) =>
    before.fontSize !== glyph.fontSize || gapBetween(frameBox(before), frameBox(glyph)) > WORD_GAP * emOf(before, glyph)
  return splitBefore(glyphs, (glyph, before) => areApart(before[before.length - 1], glyph)).flatMap((text) => {
    const turns = text.map(({ turn = 0 }) => turn)
    if (turns.every((turn, index) => index === 0 || turn >= turns[index - 1])) return text
    turns.sort((a, b) => a - b)
    return text.map((glyph, index) => ({ ...glyph, turn: turns[index] }))
  })
}

/**
 * A justified line of a few long words has gaps as wide as gutters. It shows in that they are all alike, and that it
 * ends flush with a whole line just above or below it.
 */
function joinJustified(runs: Run[], borders: readonly Box[]): Run[] {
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

function sharesBaseline(a: Glyph, b: Glyph, isApart = false): boolean {
  const shift = (b.y - a.y) * Math.cos(a.angle) - (b.x - a.x) * Math.sin(a.angle)
  const [upper, lower] = shift > 0 ? [a, b] : [b, a]
  const maxShift = isApart ? MAX_SHIFT_ACROSS_GAP : isSmallBeside(lower, upper) ? MAX_RISE : MAX_BASELINE_SHIFT
  return Math.abs(Math.sin(a.angle - b.angle)) < MAX_ANGLE_CHANGE && Math.abs(shift) < maxShift * emOf(a, b)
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

function isBorderBetween(before: Box, after: Box, em: number, borders: readonly Box[]): boolean {
  if (after[0] - before[2] < WORD_GAP * em) return false
  const y = centerY(after)
  return borders.some(
    (border) =>
      border[0] >= before[2] && border[2] <= after[0] && border[1] < y && border[3] > y && heightOf(border) > em,
  )
}

function append(run: Run, next: Run) {
  for (const glyph of next.glyphs) run.glyphs.push(glyph)
  run.box = boxAround([run, next])
  run.hasRightToLeft ||= next.hasRightToLeft
}

/** What a form has where something is to be written. */
const isBlankSign = ({ text }: Glyph) => /^[_.…]$/.test(text)

/** Whether a text within a line stands only where that leaves room, or on its blanks: somebody filled in a form. */
function fillsGaps(run: Run, line: Run): boolean {
  const isPlain = ({ glyphs, hasRightToLeft }: Run) => !hasRightToLeft && !glyphs[0].isSlanted
  if (!isPlain(run) || !isPlain(line) || run.glyphs.every(isBlankSign)) return false
  if (run.glyphs[0].fontSize > LARGEST_ENTRY * lastOf(line).fontSize) return false
  const texts = line.glyphs.filter((glyph) => !isBlankSign(glyph)).map(frameBox)
  const covers = (a: Box, b: Box) => a[0] < centerX(b) && centerX(b) < a[2]
  return run.glyphs.map(frameBox).every((box) => !texts.some((text) => covers(text, box) || covers(box, text)))
}

/** Whoever fills in a form writes a little above or below its own text: that is no exponent. */
function level(run: Run, { glyphs: [base] }: Run) {
  run.glyphs = run.glyphs.map((glyph) => {
    const rise = riseOver(base, glyph)
    return { ...glyph, x: glyph.x - rise * Math.sin(base.angle), y: glyph.y + rise * Math.cos(base.angle) }
  })
}

/** Puts a text where it stands in a line, and behind the blank that it stands on. */
function fillIn(line: Run, run: Run) {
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

/** Whether a run begins within a line rather than at its end. */
function beginsWithin(run: Run, line: Run): boolean {
  const em = Math.min(lastOf(line).fontSize, run.glyphs[0].fontSize)
  return line.box[2] - run.box[0] >= MAX_OVERLAP * em
}

/** Sweeps from left to right; a line is a candidate for as long as the sweep has not left its end behind. */
function joinRuns(runs: Run[], borders: readonly Box[]): Run[] {
  const lines: Run[] = []
  let open: Run[] = []
  for (const run of runs.sort((a, b) => a.box[0] - b.box[0])) {
    const [first] = run.glyphs
    open = open.filter((line) => run.box[0] - line.box[2] < MAX_GAP_BETWEEN_RUNS * lastOf(line).fontSize)
    const line = open.find((candidate) => {
      const em = Math.min(lastOf(candidate).fontSize, first.fontSize)
      const isApart = run.box[0] - candidate.box[2] > NARROWEST_GUTTER * em
      return (
        sharesBaseline(lastOf(candidate), first, isApart) &&
        (beginsWithin(run, candidate)
          ? fillsGaps(run, candidate)
          : !isBorderBetween(candidate.box, run.box, em, borders))
      )
    })
    if (line && beginsWithin(run, line)) {
      fillIn(line, run)
    } else if (line) {
      // What PDFium had before this piece belonged to another neighbour.
      run.glyphs[0] = { ...first, preceding: 'inferredBreak' }
      append(line, run)
    } else {
      lines.push(run)
      open.push(run)
    }
  }
  return lines
}

/** What stands before, on and behind a line to write on is one text. */
function joinOverBlanks(lines: Run[], levelRules: readonly Stroke[], borders: readonly Box[]): Run[] {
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

/** One space for each gap between words, however many the document has there, and as wide as the gap. */
function withSpaces(glyphs: readonly Glyph[], looks: readonly (CharLook[] | undefined)[]): LayoutChar[] {
  const chars: LayoutChar[] = []
  const usualSpace = findUsualSpace(glyphs)
  glyphs.forEach((glyph, index) => {
    const { text, box, fontSize, direction, source, turn, shape } = glyph
    const before = glyphs[index - 1]
    const gap = before ? gapBetween(frameBox(before), frameBox(glyph)) : 0
    if (before && isWordGap(before, glyph, gap / emOf(before, glyph), usualSpace)) {
      const leftmost = frameBox(before)[0] <= frameBox(glyph)[0] ? before : glyph
      const width = Math.max(gap, WORD_GAP * fontSize)
      chars.push({ text: ' ', box: boxAfter(leftmost.box, direction, 0, width), fontSize, direction, source: -1 })
    }
    chars.push({ text, box, fontSize, direction, source, turn, shape, looks: looks[index] })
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
