import { centerY, heightOf, widthOf } from './boxes'
import type { Box } from './PageLayout'
import { type Group, guttersOf, splitBefore } from './whiteSpace'

/** In em: a gap that exceeds the tightest one by more than this parts two rows, as does any above the second. */
const ROW_GAP_EXCESS = 0.25
const MAX_GAP_IN_CELL = 1
/** In points: clear of a thick border, and still inside the cell's padding. */
const BESIDE_BORDER = 3

/** The rows of a table whose grid is drawn; nothing when it is not. */
export function findRuledRows(bands: readonly Group[], strips: readonly Group[], rules: readonly Box[]) {
  const top = bands[0].box[1]
  const bottom = bands[bands.length - 1].box[3]
  const gutters = guttersOf(strips)
  const border = rules.find(
    (rule) =>
      heightOf(rule) > widthOf(rule) &&
      rule[1] < bottom &&
      rule[3] > top &&
      gutters.some(([from, to]) => rule[0] >= from && rule[2] <= to),
  )
  if (!border) return undefined

  // Lines that part rows run on to both sides of the border, often in one piece a cell. Underlines and the frame of
  // a figure do not.
  const level = rules.filter((rule) => widthOf(rule) > heightOf(rule))
  const heightsAt = (x: number) => level.filter((rule) => rule[0] <= x && rule[2] >= x).map(centerY)
  const onTheRight = heightsAt(border[2] + BESIDE_BORDER)
  const levels = heightsAt(border[0] - BESIDE_BORDER).filter((y) => onTheRight.some((other) => Math.abs(other - y) < 1))
  const rows = splitBefore(bands, (band, row) =>
    levels.some((y) => y > centerY(row[row.length - 1].box) && y < centerY(band.box)),
  )
  const isFramed = levels.some((y) => y <= top) && levels.some((y) => y >= bottom)
  return rows.length > 1 || isFramed ? rows : undefined
}

/** The rows of a table or a list without lines. A band continues the cells above unless it looks like a new row. */
export function findSpacedRows(bands: readonly Group[], [firstStrip]: readonly Group[], em: number): Group[][] {
  const gaps = bands.slice(1).map(({ box }, index) => box[1] - bands[index].box[3])
  const maxGap = Math.min(Math.min(...gaps) + ROW_GAP_EXCESS * em, MAX_GAP_IN_CELL * em)
  return splitBefore(bands, ({ box }, row) => {
    const firstStripEnd = firstStrip.box[2]
    return box[1] - row[row.length - 1].box[3] > maxGap || (box[0] <= firstStripEnd && box[2] > firstStripEnd)
  })
}
