import { boxAround, centerX, widthOf } from './boxes'
import type { Box } from './PageLayout'
import { cutIntoStrips, type Group, itemsOf, type Spacing } from './whiteSpace'

const overlap = (a: Box, b: Box) => a[0] < b[2] && b[0] < a[2]

/** The cells of such rows, each in its column. */
export function findSpacedCells(rows: readonly Group[], spacing: Spacing): Group[][] {
  const pieces = rows.map((row) => cutIntoStrips(row.items, spacing))
  // a heading over several columns hides their gutters, which still show in the rows below it
  const columns = cutIntoStrips(itemsOf(rows), spacing).flatMap((strip) => {
    const parted = pieces.map((row) => row.filter(({ box }) => overlap(box, strip.box))).filter((row) => row.length > 1)
    return parted.length ? cutIntoStrips(itemsOf(parted.flat()), spacing) : [strip]
  })

  function columnOf(box: Box): number {
    const distances = columns.map((column) =>
      Math.max(0, Math.abs(centerX(column.box) - centerX(box)) - (widthOf(column.box) + widthOf(box)) / 2),
    )
    return distances.indexOf(Math.min(...distances))
  }

  return pieces.map((row, index) => {
    const [, top, , bottom] = rows[index].box
    const cells = columns.map(({ box }): Group => ({ items: [], box: [box[0], top, box[2], bottom] }))
    for (const piece of row) {
      const cell = cells[columnOf(piece.box)]
      cell.items.push(...piece.items)
      cell.box = boxAround([cell, piece])
    }
    return cells
  })
}
