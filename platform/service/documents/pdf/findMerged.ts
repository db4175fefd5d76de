import type { Cell, Table } from '../Passage'

/** In points: a cell that ends with the row above only touches the next one. */
const INSET = 4

/**
 * Tells for each place without text what a reader sees there: the text of a merged cell that reaches down to it, or
 * nothing. An empty cell at the top of a page may go on from the page before. What is no cell and below none is the rest
 * of the one to its left.
 */
export function findMerged({ rows }: Table): void {
  /** For each column the last cell that begins in it. */
  const above: Cell[] = []
  let lastPage: number | undefined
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
      } else {
        cell.isRest = true
      }
    }
    lastPage = frame.page
  }
}
