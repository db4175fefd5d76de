import { boxAround, toReadingFrame } from './boxes'
import { buildLines } from './buildLines'
import type { Box, LayoutBlock, LayoutLine } from './PageLayout'
import type { Glyph } from './readGlyphs'
import { readingOrder } from './readingOrder'
import { splitParagraphs } from './splitParagraphs'
import { place, sortByRows } from './whiteSpace'

export const toBlock = (lines: LayoutLine[]): LayoutBlock => ({ box: boxAround(lines), lines })

/**
 * A page's paragraphs and cells in reading order. Each writing direction is laid out by itself, the one with the most
 * text first; slanted text comes last, so that a watermark never gets between the words that it crosses.
 */
export function buildBlocks(glyphs: readonly Glyph[], rules: readonly Box[]): LayoutBlock[] {
  const byDirection = (isSlanted: boolean) =>
    [0, 1, 2, 3]
      .map((direction) => glyphs.filter((glyph) => glyph.direction === direction && glyph.isSlanted === isSlanted))
      .filter((group) => group.length)
      .sort((a, b) => b.length - a.length)

  const straight = byDirection(false).flatMap((group) => {
    const turnedRules = rules.map((rule) => toReadingFrame(rule, group[0].direction))
    return readingOrder(buildLines(group, turnedRules).map(place), turnedRules).flatMap(splitParagraphs)
  })
  const slanted = byDirection(true).flatMap((group) =>
    sortByRows(buildLines(group, []).map(place)).map((item) => [item]),
  )
  return [...straight, ...slanted].map((items) => toBlock(items.map(({ line }) => line)))
}
