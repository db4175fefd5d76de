import { centerY, widthOf } from './boxes'
import { type Column, type ColumnedText, columnOf, columnsOf } from './ColumnedText'
import { firstWordWidth } from './leavesRoom'
import { isUnspaced } from './scripts'
import { type Group, type Placed, textOf } from './whiteSpace'

// In em.
const WORD_SPACE = 0.25
const ROUNDING = 0.05
const SAME_PLACE = 0.2

const MANY_COLUMNS = 3

/** An amount with its unit or currency, a date, a number, a mark. */
const FIGURE = /^((\p{L}{1,3}\.? ?)?[^\p{L}]*\d[^\p{L}]*( ?\p{L}{1,3})?|[^\p{L}]+)$/u

/** How far to the right the lines of a column may reach: up to the next one, where the texts of that begin at one place. */
function endOf({ items, box }: Column, next: Column | undefined, em: number): number {
  const isFlush = next && next.items.filter((item) => item.box[0] - next.box[0] < SAME_PLACE * em).length > 1
  if (!isFlush) return box[2]
  const isBeside = (a: Placed, b: Placed) => Math.abs(centerY(a.box) - centerY(b.box)) < SAME_PLACE * em
  const gaps = items.flatMap((item) =>
    next.items.flatMap((other) => (isBeside(item, other) ? [other.box[0] - item.box[2]] : [])),
  )
  return Math.max(box[2], next.box[0] - Math.min(em, ...gaps))
}

/**
 * What speaks for a new text in the line below another, if above zero. A text goes on where there was no room for its
 * next word. It hardly does from one figure to the next; a figure below words may as well be the last of them as the
 * first of a column.
 */
function weighStart(line: Placed, next: Placed, { box, end }: { box: Column['box']; end: number }, em: number): number {
  const [text, nextText] = [textOf(line), textOf(next)]
  if (line.table || next.table) return 2
  if (FIGURE.test(text) && FIGURE.test(nextText)) return /[-.,:/]$/.test(text) ? -1 : 2
  const isLeftAligned = Math.abs(line.box[0] - next.box[0]) < SAME_PLACE * em
  // a paragraph in Chinese begins further to the right
  const isIndented = isUnspaced(nextText) && line.box[0] > next.box[0] && end - line.box[2] < SAME_PLACE * em
  const room = isLeftAligned || isIndented ? end - line.box[2] : widthOf(box) - widthOf(line.box)
  const space = isUnspaced(nextText) ? 0 : WORD_SPACE
  if (room > firstWordWidth(next) + (space - ROUNDING) * em) return 1
  return FIGURE.test(nextText) ? 0 : -1
}

/**
 * The bands that begin rows as far as their text tells: it does not go on from the lines above. `isSure` where most of
 * the text says so throughout. `count` tells how many rows below the first one begin with text in several columns.
 */
export function findTextStarts(text: ColumnedText): { starts: Set<Group>; isSure: boolean; count: number } {
  const { bands, edges, em } = text
  const columns = columnsOf(text)
  const rooms = new Map(
    columns.map((column, at) => [column.index, { box: column.box, end: endOf(column, columns.at(at + 1), em) }]),
  )
  const starts = new Set<Group>()
  /** The last text of each column in the current row. */
  let above = new Map<number, Placed>()
  let [isSure, count] = [true, 0]
  for (const band of bands) {
    const own = new Map(band.items.toReversed().map((item) => [columnOf(item, edges), item]))
    const weights = [...own].flatMap(([column, next]) => {
      const [line, room] = [above.get(column), rooms.get(column)]
      return line && room ? [weighStart(line, next, room, em)] : []
    })
    const weight = weights.reduce((sum, one) => sum + one, 0)
    // A text by itself is another paragraph of its cell, unless it names its row. Below a head it may be the end of a
    // row that began on the page before.
    const isRow = weights.length > 1 ? weight >= 0 : weight > 0 && (own.has(0) || starts.size === 1)
    // three texts or more hardly ever go on all together: one that surely ends is enough
    const isFull = columns.length >= MANY_COLUMNS && [above, own].every(({ size }) => size === columns.length)
    if (above.size === 0 || isRow || (isFull && Math.max(...weights) > 0)) {
      isSure &&= weights.length === 0 || weight > 0
      if (weights.filter((one) => one > 0).length > 1) count++
      starts.add(band)
      above = new Map()
    }
    for (const item of band.items) above.set(columnOf(item, edges), item)
  }
  return { starts, isSure, count }
}
