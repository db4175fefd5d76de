import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { joinColumns } from '../joinColumns'
import { type Cell, restOf, type Table } from '../Passage'
import { textOf } from '../Token'

/** In points: a cell that ends with the row above only touches the next one. */
const INSET = 4

/** In points: a narrower one without text is no cell, but the space beside a box for a digit. */
const LEAST_WIDTH = 8

const isNarrow = ({ frame }: Cell) => frame !== undefined && frame.box[2] - frame.box[0] < LEAST_WIDTH

/** A number's form: "0" for 12, "0.0" for 3.1, "a" for B or IV. */
const formOf = (text: string) => text.replace(/\d+/g, '0').replace(/\p{L}+/gu, 'a')

/**
 * The empty cells behind the heading of a group: "A | Included", where the rows below are 1, 2, 3. Without lines between
 * the columns, nobody can tell whether it goes over them.
 */
function findHeaded(cells: Cell[], next: Cell[]): Cell[] {
  const [first, second, third = cells.length] = cells.flatMap(({ tokens }, column) => (tokens.length > 0 ? column : []))
  const [sign, below] = [cells, next].map((row) => formOf(textOf(row[first]?.tokens ?? [])))
  return second === undefined || below === '' || sign === below ? [] : cells.slice(second + 1, third)
}

/**
 * The empty cells behind a text that is wider than its column. Without lines between the columns, nobody can tell over
 * how many more it goes.
 */
const findReached = (cells: Cell[]) =>
  splitBefore(cells, ({ tokens }) => tokens.length > 0).flatMap(([text, next, ...others]) =>
    text.tokens.length > 0 && next && !next.frame && !next.shown ? others : [],
  )

/**
 * Tells for each place without text what a reader sees there: the text of a merged cell that reaches down or across to
 * it, or nothing. An empty cell at the top of a page may go on from the page before.
 */
export function findMerged(table: Table): void {
  const { rows } = table
  /** For each column the last cell that begins in it. */
  const above: Cell[] = []
  let lastPage: number | undefined
  const narrow = rows.flatMap(({ cells = [] }) => cells.filter(isNarrow))
  // where one of them holds a tick, it matters in which
  if (narrow.every(({ tokens }) => tokens.length === 0)) for (const cell of narrow) cell.isRest = true
  for (const { cells = [] } of rows) {
    const frame = cells.find((cell) => cell.frame)?.frame
    if (!frame) continue
    for (const [column, cell] of cells.entries()) {
      const merged = above[column]?.frame
      if (cell.frame) {
        if (cell.tokens.length === 0 && frame.page === lastPage) cell.shown = []
        above[column] = cell
      } else if (merged?.page === frame.page && merged.box[3] > frame.box[1] + INSET) {
        const { tokens, shown } = above[column]
        cell.shown = tokens.length > 0 ? tokens : shown
      } else if (table.isGrid) {
        Object.assign(cell, restOf(cells[column - 1] ?? { tokens: [] }))
      }
    }
    lastPage = frame.page
  }
  for (const [index, { cells = [] }] of table.isGrid ? [] : rows.entries()) {
    const unsure = [...findHeaded(cells, rows[index + 1]?.cells ?? []), ...findReached(cells)]
    for (const cell of unsure) if (cell.frame) cell.shown = undefined
  }
  joinColumns(
    table,
    above.map(({ frame }) => frame?.box[0]),
  )
}
