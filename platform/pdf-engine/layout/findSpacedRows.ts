import { boxAround, centerX, centerY } from './boxes'
import { type ColumnedText, columnOf, columnsOf } from './ColumnedText'
import { findTextStarts } from './findTextStarts'
import type { Stroke } from './joinRules'
import { raiseNames } from './raiseNames'
import { tieCentred } from './tieCentred'
import { cutIntoBands, type Group, itemsOf, joinGroups, type Placed, splitBefore, textOf } from './whiteSpace'

// In em.
/** A gap that exceeds the tightest one by more than this parts two rows. */
export const ROW_GAP_EXCESS = 0.25
/** A wider gap parts two rows, however wide the tightest one is. */
export const MAX_GAP_IN_CELL = 1
/** Programs that count in pixels set the rows of a table up to so much further apart here and there. */
const ROUNDING = 0.12
/** The first lines of two cells of one row stand at one height. */
const SAME_TOP = 0.2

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

const gapsAbove = (bands: readonly Group[]) =>
  bands.map(({ box }, index) => (index > 0 ? box[1] - bands[index - 1].box[3] : Infinity))

/**
 * Whether another document tells that a row ends above a band: a cell begins there, and none above goes on. A figure by
 * itself may be the rest of a changed one, such as the last digit of an account.
 */
function isStatedStart(row: readonly Group[], next: Group, text: ColumnedText): boolean {
  const { findCell } = text
  if (!findCell) return false
  const isFigure = next.items.length < 2 && !/\p{L}/u.test(textOf(next.items[0]))
  const begun = next.items.map(({ line }) => findCell([line]))
  if (!begun.some((cell) => (isFigure ? cell === 'whole' : cell))) return false
  const above = columnsOf({ ...text, bands: row }).map(({ items }) => findCell(items.map(({ line }) => line)))
  return above.includes('whole') && !above.includes('beginning')
}

/** The bands of some columns, row by row. `isSure` where lines or white space tell the rows throughout. */
function partRows(text: ColumnedText, level: readonly Stroke[]) {
  const { edges, em } = text
  const parts = tieCentred(text)
  const bands = parts.map(joinGroups)
  const columns = columnsOf(text)
  const isFirst = (item: Placed) => columnOf(item, edges) === columns[0].index
  const filled = bands.filter(({ items }) => items.some(isFirst) && !items.every(isFirst))
  const hasLine = findRowLines(bands, level)
  const belowLine = bands.filter((_, index) => index === 0 || hasLine[index])
  // between the lines of one column, since those of two may overlap
  const leading = Math.min(...columns.flatMap(({ items }) => gapsAbove(cutIntoBands(items))))
  const gaps = gapsAbove(bands)
  const widest = MAX_GAP_IN_CELL * em
  const leastGap =
    leading > widest ? widest : Math.max(Math.min(leading + ROW_GAP_EXCESS * em, widest), leading + ROUNDING * em)
  const setOff = bands.filter((_, index) => hasLine[index] || gaps[index] > leastGap)

  // The surest sign that the table uses throughout. Where its rows stand as close as lines do, the text itself tells.
  const isUsed = (starts: Group[]) => starts.length > 2 && starts.length * MAX_LINES_OF_FIRST_CELL >= filled.length
  const used = [belowLine, setOff].find(isUsed)
  const { starts, isSure } = findTextStarts({ ...text, bands })
  const isStart = (band: Group) => (used ? used.includes(band) : setOff.includes(band) || starts.has(band))
  const rows = splitBefore([...bands.keys()], (index, own) => {
    const [row, next] = [own.map((at) => bands[at]), bands[index]]
    // Between two lines stand several rows, or one with a table of its own in a cell, of which a changed row begins none.
    const isKnown = next.items.every(({ line }) => text.findCell?.([line]))
    const mayStart = used !== belowLine || isKnown || next.items.some(isFirst)
    return isStart(next) || (mayStart && isStatedStart(row, next, text))
  })
  return { rows: rows.map((own) => own.flatMap((index) => parts[index])), isSure: used !== undefined || isSure }
}

/** Adds to the rows the cells of a column that are merged over several of them, each to the row in which it begins. */
function dealOut(column: Group, rows: readonly Group[], level: readonly Stroke[], em: number) {
  const bands = cutIntoBands(column.items)
  const isApart = (band: Group, above: Group) => band.box[1] - above.box[3] > MAX_GAP_IN_CELL * em
  const lines = level.filter(({ from, to }) => from < centerX(column.box) && to > centerX(column.box))
  const lineAbove = ({ box }: Group) => lines.findLast(({ at }) => at < centerY(box))
  const between = splitBefore(bands, (band, [first]) => lineAbove(band) !== lineAbove(first))
  // lines that part other cells too may leave out those of this column
  if (between.every((cell) => cell.every((band, index) => index === 0 || !isApart(band, cell[index - 1])))) {
    for (const cell of between) {
      const top = lineAbove(cell[0])?.at ?? -Infinity
      const row = rows.find(({ box }) => centerY(box) > top) ?? rows[rows.length - 1]
      row.items.push(...itemsOf(cell))
    }
    return
  }
  const rowBeside = ({ box }: Group) => rows.find((row) => Math.abs(row.box[1] - box[1]) < SAME_TOP * em)
  const cells = splitBefore(bands, (band, sofar) => Boolean(rowBeside(band)) || isApart(band, sofar[sofar.length - 1]))
  for (const cell of cells.map(joinGroups)) {
    const distance = ({ box }: Group) => Math.abs(centerY(box) - centerY(cell.box))
    const nearest = rows.reduce((best, row) => (distance(row) < distance(best) ? row : best))
    ;(rowBeside(cell) ?? nearest).items.push(...cell.items)
  }
}

/**
 * The last rows may have text in the first column alone. They are entries of the table where they follow as close as its
 * other rows and are no wider; else they belong to the text below it.
 */
function countOwnRows(rows: readonly Group[][], edges: readonly number[], em: number): number {
  const isFirst = (item: Placed) => columnOf(item, edges) === 0
  const sure = rows.findLastIndex((row) => !itemsOf(row).every(isFirst)) + 1
  const bands = rows.slice(0, sure).flat()
  const gap = Math.max(...gapsAbove(bands).slice(1)) + SAME_TOP * em
  const end = Math.max(...itemsOf(bands).flatMap((item) => (isFirst(item) ? [item.box[2]] : [])))
  const next = gapsAbove(rows.map(joinGroups)).findIndex(
    (own, index) => index >= sure && (own > gap || boxAround(rows[index])[2] > end),
  )
  return next < 0 ? rows.length : next
}

/** The rows of a table without a grid, and how many of the bands they take. `isSure` as above. */
export function findSpacedRows(text: ColumnedText, level: readonly Stroke[]) {
  const { edges, em } = text
  let { rows, isSure } = partRows(text, level)
  rows.length = countOwnRows(rows, edges, em)
  const count = rows.flat().length

  // The cells of a column may be merged over several rows, which then only show in the columns beside it.
  let columns = columnsOf({ ...text, bands: rows.flat() })
  const merged: Group[] = []
  while (columns.length > 2) {
    const usualCount = itemsOf(columns).length / columns.length
    const [best] = columns
      .filter(({ items }) => items.length < usualCount)
      .map((column) => {
        const others = columns.filter((other) => other !== column)
        return { column, others, ...partRows({ ...text, bands: cutIntoBands(itemsOf(others)) }, level) }
      })
      .filter((without) => without.isSure && without.rows.length > rows.length)
      .sort((a, b) => b.rows.length - a.rows.length)
    if (!best) break
    merged.push(best.column)
    columns = best.others
    rows = best.rows
    isSure = true
  }
  const joined = rows.map(joinGroups)
  for (const column of merged) dealOut(column, joined, level, em)
  return { rows: raiseNames(joined, edges, em), count, isSure }
}
