import { arrangeLines, blocksOf } from './arrangeLines'
import { toReadingFrame } from './boxes'
import { buildLines } from './buildLines'
import type { Box, LayoutBlock } from './PageLayout'
import type { Glyph } from './readGlyphs'

/** A page's paragraphs and cells in reading order. Some of its lines may strike words out. */
export function buildBlocks(glyphs: readonly Glyph[], rules: readonly Box[], strikes: readonly Box[]): LayoutBlock[] {
  const lines = ([0, 1, 2, 3] as const).flatMap((direction) => {
    const own = glyphs.filter((glyph) => glyph.direction === direction)
    if (own.length === 0) return []
    const straight = own.filter(({ isSlanted }) => !isSlanted)
    const slanted = own.filter(({ isSlanted }) => isSlanted)
    const [turnedRules, turnedStrikes] = [rules, strikes].map((own) =>
      own.map((line) => toReadingFrame(line, direction)),
    )
    return [
      ...buildLines(straight, turnedRules, turnedStrikes),
      ...buildLines(slanted, [], []).map((line) => ({ ...line, isSlanted: true })),
    ]
  })
  return blocksOf(arrangeLines(lines, rules))
}
