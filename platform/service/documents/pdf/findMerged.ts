import { joinColumns } from '../joinColumns'
import { type Cell, restOf, type Table } from '../Passage'

/** In points: a cell that ends with the row above only touches the next one. */
const INSET = 4

/** In points: a narrower one without text is no cell, but the space beside a box for a digit. */
const LEAST_WIDTH = 8

const isNarrow = ({ frame }: Cell) => frame !== undefined && frame.box[2] - frame.box[0] < LEAST_WIDTH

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
  joinColumns(
    table,
    above.map(({ frame }) => frame?.box[0]),
  )
}
