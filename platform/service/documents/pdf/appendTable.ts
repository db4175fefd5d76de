import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { rangeRight } from 'lodash-es'
import { countRepeatedRows, type PageTop, partFromHead, type StatedTables } from './countRepeatedRows'
import type { CellPiece } from './piecesOf'
import { plainLineText } from './tokenizeLines'

type Row = CellPiece[]

/** In points: a cell that only touches a column does not stand in it. */
const INSET = 4
/** A column that is filled in this share of the rows names them: a number, an article. */
const ALWAYS = 0.9

export const isFilled = ({ lines, pictures }: CellPiece) => lines.length + pictures.length > 0

/** Where each column ends. One that only merged cells begin in ends where the next one begins. */
function findColumnEnds(rows: readonly Row[]): number[] {
  const ends: number[] = []
  let next = Infinity
  for (const column of rangeRight(rows[0].length)) {
    const boxes = rows.flatMap((row) => (row[column].frame ? [row[column].frame.box] : []))
    ends.unshift(boxes.reduce((end, [, , right]) => Math.min(end, right), next))
    next = boxes.reduce((start, [left]) => Math.min(start, left), next)
  }
  return ends
}

/** Puts the cells of some rows into the columns of a wider table. A page may lack a column that is empty on it. */
function spread(rows: Row[], wider: Row[]): Row[] {
  const ends = findColumnEnds(wider)
  const firstColumnOf = (box: Box) => ends.findIndex((end) => end > box[0] + INSET)
  return rows.map((row) => {
    const placed = ends.map((): CellPiece => ({ lines: [], pictures: [] }))
    let free = 0
    for (const [index, cell] of row.entries()) {
      if (!cell.frame) continue
      const column = Math.min(Math.max(firstColumnOf(cell.frame.box), free), ends.length - row.length + index)
      placed[column] = cell
      free = column + 1
    }
    return placed
  })
}

/** Two rows are the halves of one when a column that names every other row is filled in only one of them. */
function areHalves(upper: Row, lower: Row, others: Row[]): boolean {
  const namesRows = (column: number) => others.filter((row) => isFilled(row[column])).length >= ALWAYS * others.length
  const hasSameCells = upper.every(({ frame }, column) => Boolean(frame) === Boolean(lower[column].frame))
  const goesOn = upper.some((cell, column) => isFilled(cell) && isFilled(lower[column]))
  const isNamedOnce = upper.some((cell, column) => isFilled(cell) !== isFilled(lower[column]) && namesRows(column))
  // an amount in both is no text that goes on
  const isAmount = ({ lines }: CellPiece) => lines.length === 1 && !/\p{L}/u.test(plainLineText(lines[0].line))
  return (
    hasSameCells && goesOn && isNamedOnce && !upper.some((cell, column) => isAmount(cell) && isAmount(lower[column]))
  )
}

/** The cell of a column that a page cuts: that of the last row, or the one that is merged down to it. */
function findCutCell(table: readonly Row[], column: number): CellPiece {
  const last = table[table.length - 1]
  const own = table.findLast((row) => row[column].frame)?.[column]
  const foot = Math.max(...last.flatMap(({ frame }) => frame?.box[3] ?? []))
  return own?.frame && own.frame.box[3] >= foot ? own : last[column]
}

/** Puts texts that a page cuts where they begin. The rest of a merged cell leaves a place that it covers. */
function joinTexts(table: readonly Row[], lower: Row, { isOneText, isRow }: StatedTables): Row {
  const upper = lower.map((_, column) => findCutCell(table, column))
  const isCut = lower.map((rest, column) => isFilled(upper[column]) && isFilled(rest) && isOneText(upper[column], rest))
  const whole = upper.map((cell, column) => ({ ...cell, lines: [...cell.lines, ...lower[column].lines] }))
  // a short text in the middle of a row's height may stand behind the cut alone
  const isOneRow = isCut.includes(true) && isRow(whole)
  return lower.map((rest, column) => {
    if (!isCut[column] && !isOneRow) return rest
    upper[column].lines.push(...rest.lines)
    upper[column].pictures.push(...rest.pictures)
    return { lines: [], pictures: [] }
  })
}

/** The rows without those that are only the rest of the last one before: without lines, each line of that may pass for a row. */
function joinRest(table: readonly Row[], [lower, ...others]: readonly Row[], stated: StatedTables): Row[] {
  if (!lower) return []
  const rest = joinTexts(table, lower, stated)
  return rest.some(isFilled) ? [rest, ...others] : joinRest(table, others, stated)
}

/** Adds the rows with which a table goes on. At the top of a page, that is without the repeated head, and mends a cut row. */
export function appendTable(table: Row[], added: Row[], top: PageTop | undefined): void {
  const next = top ? partFromHead(added, table[0]) : added
  if (next[0].length > table[0].length) table.splice(0, table.length, ...spread(table, next))
  let rows = next[0].length < table[0].length ? spread(next, table) : next
  if (top) {
    const repeated = countRepeatedRows(table, rows, top)
    // a whole page that is the same again is a copy, not a head
    if (repeated < rows.length || repeated === 1) rows = rows.slice(repeated)
    const [upper, lower] = [table[table.length - 1], rows.at(0)]
    if (lower && table.length > 1 && areHalves(upper, lower, [...table.slice(0, -1), ...rows.slice(1)])) {
      for (const [column, cell] of upper.entries()) {
        cell.lines.push(...lower[column].lines)
        cell.pictures.push(...lower[column].pictures)
      }
      rows = rows.slice(1)
    } else if (top.stated) {
      rows = joinRest(table, rows, top.stated)
    }
  }
  table.push(...rows)
}
