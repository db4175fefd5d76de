import { boxAround, toPageFrame, toReadingFrame } from './boxes'
import type { FindCell } from './ColumnedText'
import type { Box, Direction, LayoutBlock, LayoutFlow, LayoutLine, LayoutRegion } from './PageLayout'
import { readingOrder } from './readingOrder'
import { splitParagraphs } from './splitParagraphs'
import { type Part, place, sortByRows } from './whiteSpace'

export const toBlock = (lines: LayoutLine[]): LayoutBlock => ({ box: boxAround(lines), lines })

export const blocksOf = (regions: readonly LayoutRegion[]): LayoutBlock[] =>
  regions.flatMap((region) => ('rows' in region ? region.rows.flat() : [region])).flatMap((flow) => flow?.blocks ?? [])

/**
 * Lines of a page as flows and tables, in reading order. Each writing direction is laid out by itself, the one with the
 * most text first; slanted text comes last, so that a watermark never gets between the words that it crosses.
 * `columnStarts` tells where the columns began on the page before, for a page whose own lines are too few to show it.
 */
export function arrangeLines(
  lines: readonly LayoutLine[],
  rules: readonly Box[],
  columnStarts: readonly number[] = [],
  findCell?: FindCell,
): LayoutRegion[] {
  const lengthOf = (group: LayoutLine[]) => group.reduce((sum, { chars }) => sum + chars.length, 0)
  const byDirection = (isSlanted: boolean) =>
    [0, 1, 2, 3]
      .map((direction) => lines.filter((line) => line.direction === direction && Boolean(line.isSlanted) === isSlanted))
      .filter((group) => group.length)
      .sort((a, b) => lengthOf(b) - lengthOf(a))

  const straight = byDirection(false).flatMap((group) => {
    const [{ direction }] = group
    const turnedRules = rules.map((rule) => toReadingFrame(rule, direction))
    return readingOrder(group.map(place), turnedRules, direction === 0 ? columnStarts : [], findCell).map((part) =>
      toRegion(part, direction),
    )
  })
  const slanted = byDirection(true).flatMap((group) => sortByRows(group.map(place)))
  return [...straight, ...slanted.map(({ line }) => ({ box: line.box, blocks: [toBlock([line])] }))]
}

function toRegion(part: Part, direction: Direction): LayoutRegion {
  if (Array.isArray(part)) {
    const blocks = splitParagraphs(part).map((items) => toBlock(items.map(({ line }) => line)))
    return { box: boxAround(blocks), blocks }
  }
  const rows = part.rows.map((row) =>
    row.map((cell): LayoutFlow | undefined => {
      if (!cell) return undefined
      const blocks = blocksOf(cell.parts.map((inner) => toRegion(inner, direction)))
      return { box: toPageFrame(cell.box, direction), blocks }
    }),
  )
  return { box: toPageFrame(part.box, direction), isRuled: part.isRuled, isGrid: part.isGrid, rows }
}
