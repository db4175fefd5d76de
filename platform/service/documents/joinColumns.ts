import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Cell, Table } from './Passage'

/** In points: columns that begin so close together are one, whose border was dragged in some of the rows. */
const LEAST_WIDTH = 8

const isOwn = (cell: Cell | undefined) => cell !== undefined && !cell.isRest

/** Joins the columns of a table that are one. `starts` tells where each begins, in points, if that is known. */
export function joinColumns({ rows }: Table, starts: readonly (number | undefined)[]): void {
  const table = rows.map(({ cells = [] }) => cells)
  const columns = splitBefore([...starts.entries()], ([column, start = Number.NaN], joined) => {
    const [, before = Number.NaN] = joined[joined.length - 1]
    // a narrow column may have cells of its own, such as boxes to tick
    const hasOwnCells = table.some((cells) => isOwn(cells[column]) && joined.some(([other]) => isOwn(cells[other])))
    return hasOwnCells || !(start - before < LEAST_WIDTH)
  })
  if (columns.length === starts.length) return
  for (const [index, row] of rows.entries()) {
    row.cells = columns.flatMap((joined) => {
      const cells = joined.flatMap(([column]) => table[index][column] ?? [])
      return cells.find(isOwn) ?? cells.slice(0, 1)
    })
  }
}
