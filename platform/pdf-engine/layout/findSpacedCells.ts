import { boxAround, centerX, centerY, widthOf } from './boxes'
import type { Stroke } from './joinRules'
import type { Box } from './PageLayout'
import { cutIntoStrips, type Group, itemsOf, type Spacing, splitBefore } from './whiteSpace'

/** In em: a gap that exceeds the tightest one by more than this parts two rows, as does any above the second. */
const ROW_GAP_EXCESS = 0.25
const MAX_GAP_IN_CELL = 1
/** The share of a table's width that a line between two rows spans. An underline does not. */
const ROW_LINE = 0.9
/** Rows that are set off from each other have, on average, no more lines than this in their first cell. */
const MAX_LINES_OF_FIRST_CELL = 2.5

/** For each band, whether a line across all of them parts it from the band above. */
export function findRowLines(bands: readonly Group[], level: readonly Stroke[]): boolean[] {
  const [left, , right] = boxAround(bands)
  const across = level.filter(({ from, to }) => Math.min(to, right) - Math.max(from, left) >= ROW_LINE * (right - left))
  return bands.map(
    ({ box }, index) => index > 0 && across.some(({ at }) => at > centerY(bands[index - 1].box) && at < centerY(box)),
  )
}

/** The bands of a table without a grid, row by row. */
export function findSpacedRows(bands: readonly Group[], level: readonly Stroke[], spacing: Spacing): Group[][] {
  const { em } = spacing
  const gaps = bands.map(({ box }, index) => (index > 0 ? box[1] - bands[index - 1].box[3] : Infinity))
  const maxGap = Math.min(Math.min(...gaps) + ROW_GAP_EXCESS * em, MAX_GAP_IN_CELL * em)
  const hasLine = findRowLines(bands, level)
  const belowLine = bands.filter((_, index) => index === 0 || hasLine[index])
  const setOff = bands.filter((_, index) => hasLine[index] || gaps[index] > maxGap)
  const firstColumnEnd = cutIntoStrips(itemsOf(bands), spacing)[0].box[2]
  const filled = bands.filter(({ box }) => box[0] <= firstColumnEnd && box[2] > firstColumnEnd)

  // The surest sign that the table uses throughout. Where its rows stand as close as lines do, a row begins with text
  // in the first column and beside it.
  const isUsed = (starts: Group[]) => starts.length > 2 && starts.length * MAX_LINES_OF_FIRST_CELL >= filled.length
  const starts = new Set([belowLine, setOff].find(isUsed) ?? [...setOff, ...filled])
  return splitBefore(bands, (band) => starts.has(band))
}

const overlap = (a: Box, b: Box) => a[0] < b[2] && b[0] < a[2]

/** The cells of such rows, each in its column. */
export function findSpacedCells(rows: readonly Group[][], spacing: Spacing): Group[][] {
  const pieces = rows.map((row) => cutIntoStrips(itemsOf(row), spacing))
  // a heading over several columns hides their gutters, which still show in the rows below it
  const columns = cutIntoStrips(itemsOf(rows.flat()), spacing).flatMap((strip) => {
    const parted = pieces.map((row) => row.filter(({ box }) => overlap(box, strip.box))).filter((row) => row.length > 1)
    return parted.length ? cutIntoStrips(itemsOf(parted.flat()), spacing) : [strip]
  })

  function columnOf(box: Box): number {
    const distances = columns.map((column) =>
      Math.max(0, Math.abs(centerX(column.box) - centerX(box)) - (widthOf(column.box) + widthOf(box)) / 2),
    )
    return distances.indexOf(Math.min(...distances))
  }

  return pieces.map((row) => {
    const [, top, , bottom] = boxAround(row)
    const cells = columns.map(({ box }): Group => ({ items: [], box: [box[0], top, box[2], bottom] }))
    for (const piece of row) {
      const cell = cells[columnOf(piece.box)]
      cell.items.push(...piece.items)
      cell.box = boxAround([cell, piece])
    }
    return cells
  })
}
