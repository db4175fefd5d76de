import { toReadingFrame } from './boxes'
import { toLine } from './buildLines'
import { gapsIn, holds, LEAST_GAP } from './findColumnEdges'
import type { LayoutChar } from './PageLayout'
import {
  type Group,
  type Gutter,
  MAX_GAP_BETWEEN_RUNS,
  median,
  NARROWEST_GUTTER,
  type Placed,
  place,
  splitBefore,
} from './whiteSpace'

// In em.
/** The texts of a column begin, or end, so exactly below each other. */
const ALIGNED = 0.1
const ROUNDING = 0.01

/** The place that most of some lie at, if it is more than one. */
function usualPlace(places: readonly number[], em: number): number | undefined {
  const near = places.map((place) => places.filter((other) => Math.abs(other - place) < ALIGNED * em).length)
  const most = Math.max(...near)
  return most > 1 ? places[near.indexOf(most)] : undefined
}

/** The gaps in a line, each with the letter behind it. */
function gapsBefore({ line }: Placed, em: number): { gap: Gutter; next: LayoutChar }[] {
  const letters = line.chars.filter(({ text }) => text !== ' ')
  const boxes = letters.map(({ box, direction }) => toReadingFrame(box, direction))
  return letters
    .slice(1)
    .map((next, index): { gap: Gutter; next: LayoutChar } => {
      const [a, b] = [boxes[index], boxes[index + 1]]
      return { gap: [Math.min(a[2], b[2]), Math.max(a[0], b[0])], next }
    })
    .filter(({ gap: [from, to] }) => to - from > LEAST_GAP * em)
}

/**
 * Cuts lines where the columns of a table meet. A text that runs on into the next column stays whole: its gap there is
 * no wider than its other ones, or than a word space and not where the column's texts begin or end.
 */
export function splitAtEdges(bands: readonly Group[], edges: readonly number[], em: number): Group[] {
  const gaps = bands.flatMap(({ items }) => gapsIn(items, em))
  const columns = edges.map((edge) => {
    const own = gaps.filter(holds(edge))
    const [ends, starts] = [own.map(([from]) => from), own.map(([, to]) => to)]
    return { edge, sides: [usualPlace(ends, em), usualPlace(starts, em)] }
  })
  const columnAt = (gap: Gutter) => columns.find(({ edge }) => holds(edge)(gap))
  const widthOf = ([from, to]: Gutter) => to - from

  function split(item: Placed): Placed[] {
    const own = gapsBefore(item, em)
    const spaces = own.flatMap(({ gap }) => (columnAt(gap) ? [] : [widthOf(gap)]))
    const leastWidth = (spaces.length > 0 ? median(spaces) : 0) + ROUNDING * em
    const isCut = (gap: Gutter) => {
      const column = columnAt(gap)
      if (!column || widthOf(gap) > MAX_GAP_BETWEEN_RUNS * em) return column !== undefined
      const isAligned = column.sides.some((side, index) => side && Math.abs(side - gap[index]) < ALIGNED * em)
      return widthOf(gap) > Math.max(leastWidth, isAligned ? 0 : NARROWEST_GUTTER * em)
    }
    const begins = new Set(own.flatMap(({ gap, next }) => (isCut(gap) ? [next] : [])))
    if (begins.size === 0) return [item]
    const pieces = splitBefore(item.line.chars, (char) => begins.has(char))
    return pieces.map((chars) => place(toLine(chars.at(-1)?.text === ' ' ? chars.slice(0, -1) : chars)))
  }

  return bands.map((band) => ({ ...band, items: band.items.flatMap((item) => (item.table ? [item] : split(item))) }))
}
