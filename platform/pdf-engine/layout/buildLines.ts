import { boxAfter, boxAround, centerX, widthOf } from './boxes'
import { closeLeaders } from './closeLeaders'
import { joinRules } from './joinRules'
import { joinOverBlanks } from './lines/fillBlanks'
import { findRuns, joinInterleaved, joinJustified } from './lines/findRuns'
import { joinRuns } from './lines/joinRuns'
import { advanceFrom, emOf, frameBox, gapBetween, type Run, WORD_GAP } from './lines/Run'
import { withSpaces } from './lines/withSpaces'
import { markLooks } from './markLooks'
import type { Box, LayoutChar, LayoutLine } from './PageLayout'
import type { Glyph } from './readGlyphs'
import { splitBefore } from './whiteSpace'

const OPENING_MARK = /[\p{Ps}\p{Pi}]/u

/**
 * Gathers glyphs of one direction into lines. PDFium's order is trusted only from one character to the next on a
 * baseline; between lines it changes with the page's rotation. `rules` and `strikes` are in the reading frame.
 */
export function buildLines(glyphs: readonly Glyph[], rules: readonly Box[], strikes: readonly Box[]): LayoutLine[] {
  const borders = rules.filter((rule) => widthOf(rule) <= rule[3] - rule[1])
  const runs = joinInterleaved(findRuns(glyphs, borders), borders)
  const lines = joinOverBlanks(joinRuns(joinJustified(runs, borders), borders), joinRules(rules).level, borders)
  lines.forEach(sortSlanted)
  lines.forEach(putMarksBehind)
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

/**
 * An opening mark as wide as an ideograph has its ink on the right. Browsers and Word move it closer to a narrow sign, so that
 * its box begins before that one's, and PDFium takes it for the first.
 */
function putMarksBehind({ glyphs, hasRightToLeft }: Run): void {
  if (hasRightToLeft || glyphs[0].isSlanted) return
  for (const [index, mark] of glyphs.entries()) {
    const next = glyphs.at(index + 1)
    if (!next || !OPENING_MARK.test(mark.text) || centerX(frameBox(next)) >= centerX(frameBox(mark))) continue
    const box = boxAfter(next.box, next.direction, 0, frameBox(mark)[2] - frameBox(next)[2])
    glyphs.splice(index, 2, { ...next, preceding: mark.preceding }, { ...mark, box, preceding: 'inferredBreak' })
    const behind = glyphs.at(index + 2)
    if (behind?.preceding === 'inferredSpace') glyphs[index + 2] = { ...behind, preceding: 'inferredBreak' }
  }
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
