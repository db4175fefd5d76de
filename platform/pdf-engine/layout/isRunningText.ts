import { widthOf } from './boxes'
import type { Group } from './whiteSpace'

/** In em. Narrower lanes are the columns of a table, unless they are long, all as wide and full of text. */
const MIN_COLUMN_WIDTH = 12
const NARROW = { minWidth: 7, minFullLines: 10 }
/** Running text shows in lines that fill over half of their column and end near its edge: within this share, or a word. */
const RAGGED_EDGE = 0.15
const WORD = 2.5
const MIN_FULL_LINES = 3

function countFullLines({ items, box }: Group, em: number): number {
  const width = widthOf(box)
  const full = items.filter(
    (item) =>
      box[2] - item.box[2] <= Math.max(RAGGED_EDGE * width, WORD * em) &&
      widthOf(item.box) > width / 2 &&
      item.line.chars.some(({ text }) => /\p{L}/u.test(text)),
  )
  return full.length >= items.length / 3 ? full.length : 0
}

/** Whether lanes side by side are columns of prose, rather than of a table. */
export function isRunningText(lanes: readonly Group[], em: number): boolean {
  const widths = lanes.map(({ box }) => widthOf(box) / em)
  const fullLines = lanes.map((lane) => countFullLines(lane, em))
  if (Math.min(...widths) >= MIN_COLUMN_WIDTH) return Math.max(...fullLines) >= MIN_FULL_LINES
  const areAlike = Math.max(...widths) - Math.min(...widths) < WORD
  return areAlike && Math.min(...widths) >= NARROW.minWidth && Math.min(...fullLines) >= NARROW.minFullLines
}

/** Whether the lines of a table's cell are one text, however far apart they stand: all but the last fill it. */
export const isOneText = (cell: Group, em: number): boolean =>
  cell.items.length >= MIN_FULL_LINES &&
  widthOf(cell.box) >= MIN_COLUMN_WIDTH * em &&
  countFullLines(cell, em) >= cell.items.length - 1
