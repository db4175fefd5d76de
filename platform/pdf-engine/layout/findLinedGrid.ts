import { boxAround, centerY } from './boxes'
import type { ColumnedText } from './ColumnedText'
import type { Grid } from './findGrids'
import { findTextStarts } from './findTextStarts'
import type { Stroke } from './joinRules'
import { cutIntoBands, itemsOf, type Placed } from './whiteSpace'

/** One above the table, one below its head, one below it: white space parts the other rows where there are no more. */
const LEAST_LINES = 3
/** The share of the rows that may look like several: cells side by side may hold lists. */
const MOST_LISTS = 0.25
// In em.
/** The room between the text of a table and the lines above and below it. */
const NEAR = 1
/** An underline is as long as its text, the border of a cell longer. */
const OVERHANG = 0.2

const isNear = (a: number, b: number, em: number) => Math.abs(a - b) < OVERHANG * em

/** The lines that part rows, or stand above and below the table: those that run through several columns. */
function findBorders({ bands, em }: ColumnedText, xs: readonly number[], level: readonly Stroke[]): Stroke[] {
  const items = itemsOf(bands)
  const [, top, , bottom] = boxAround(items)
  const middles = xs.slice(1).map((x, index) => (xs[index] + x) / 2)
  const isUnderline = ({ at, from, to }: Stroke) =>
    items.some(
      ({ box }) =>
        at > centerY(box) && at < box[3] + OVERHANG * em && isNear(from, box[0], em) && isNear(to, box[2], em),
    )
  return level.filter((line) => {
    const isWithin = line.at > top - NEAR * em && line.at < bottom + NEAR * em
    return isWithin && middles.filter((x) => line.from < x && line.to > x).length > 1 && !isUnderline(line)
  })
}

/**
 * The grid of a table that has lines between its rows only. Cells that are merged show where the lines leave them out.
 * Nothing where white space parts rows too.
 */
export function findLinedGrid(text: ColumnedText, level: readonly Stroke[]): Grid | undefined {
  const { bands, edges, em } = text
  const items = itemsOf(bands)
  const [left, top, right, bottom] = boxAround(items)
  const xs = [left, ...edges, right]
  const lines = findBorders(text, xs, level)
  const heights = [...new Set(lines.map(({ at }) => at))]
  if (heights.length < LEAST_LINES) return undefined

  const inner = heights.filter((at) => at > top && at < bottom)
  const ys = [Math.min(top, heights[0]), ...inner, Math.max(bottom, heights[heights.length - 1])]
  const rows = ys.slice(1).map((to, index) => {
    const own = items.filter(({ box }) => centerY(box) > ys[index] && centerY(box) < to)
    return { from: ys[index], to, own }
  })
  const hidden = rows.map(({ own }) => findTextStarts({ bands: cutIntoBands(own), edges, em }).count)
  if (hidden.reduce((sum, count) => sum + count, 0) > MOST_LISTS * rows.length) return undefined

  const isFree = (edge: number, own: readonly Placed[]) => !own.some(({ box }) => box[0] < edge && box[2] > edge)
  const upright = edges.flatMap((at) =>
    rows.filter(({ own }) => isFree(at, own)).map(({ from, to }): Stroke => ({ at, from, to })),
  )
  return { xs, ys, level: lines, upright, box: [left, ys[0], right, ys[ys.length - 1]] }
}
