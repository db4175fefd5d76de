type Cell = HTMLTableCellElement

/** A merged cell that stands in another row than its own. */
const MOVED_CELL_CLASS = 'moved-cell'

/** By row. It stays true while a document is shown, for blank rows are all that its tables get. */
const known = new WeakMap<Element, readonly Cell[]>()

/** All cells that lie over a row, from left to right: its own, and merged ones that begin in a row above it. */
export function cellsOver(row: Element): readonly Cell[] {
  // a merged cell may go over thousands of rows, so these are gone through once for all of them
  if (!known.has(row) && row.parentElement) layOut(row.parentElement)
  return known.get(row) ?? []
}

/** A merged cell that goes on below a row, and over how many rows. */
interface GoingOn {
  cell: Cell
  column: number
  rows: number
}

/**
 * Finds the cells over each row in a body of a table, which no merged cell leaves. A sheet may have 200,000 cells, for which
 * steps from sibling to sibling take a quarter of the time that a loop over `cells` does.
 */
function layOut(body: Element) {
  let above: GoingOn[] = []
  for (let row = body.firstElementChild; row; row = row.nextElementSibling) {
    const cells: Cell[] = []
    const below: GoingOn[] = []
    const place = (cell: Cell, column: number, rows: number) => {
      cells.push(cell)
      if (rows > 1) below.push({ cell, column, rows: rows - 1 })
      return column + cell.colSpan
    }
    let [column, next] = [0, 0]
    for (let cell = row.firstElementChild; cell; cell = cell.nextElementSibling) {
      if (!(cell instanceof HTMLTableCellElement)) continue
      for (; above[next]?.column <= column; next++) column = place(above[next].cell, column, above[next].rows)
      column = place(cell, column, cell.rowSpan)
    }
    for (const merged of above.slice(next)) place(merged.cell, merged.column, merged.rows)
    known.set(row, cells)
    above = below
  }
}

/** Where a merged cell belongs, and how many rows it goes over there. */
export interface MovedCell {
  cell: Cell
  row: Element | null
  next: Element | null
  rows: number
}

/**
 * Fits merged cells to the rows that are shown of their tables, since hidden ones don't count there: each goes to the first
 * of these that it lies over, and reaches over the others. `putBack` undoes it.
 */
export function gatherMergedCells(shownRows: readonly Element[]): MovedCell[] {
  const moved: MovedCell[] = []
  const heights = new Map<Cell, number>()
  // all are looked up before the first cell is moved
  for (const { row, cells } of shownRows.map((row) => ({ row, cells: cellsOver(row) }))) {
    let next: Element | null = null
    for (const cell of cells.toReversed()) {
      const height = heights.get(cell) ?? 0
      heights.set(cell, height + 1)
      if (height === 0 && cell.rowSpan > 1) {
        moved.push({ cell, row: cell.parentElement, next: cell.nextElementSibling, rows: cell.rowSpan })
        if (cell.parentElement !== row) {
          row.insertBefore(cell, next)
          cell.classList.add(MOVED_CELL_CLASS)
        }
      }
      if (cell.parentElement === row) next = cell
    }
  }
  for (const { cell } of moved) cell.rowSpan = heights.get(cell) ?? 1
  return moved
}

/** Empties the list. */
export function putBack(moved: MovedCell[]): void {
  // the last one first, or cells from one row would come back in another order
  for (const { cell, row, next, rows } of moved.splice(0).reverse()) {
    cell.rowSpan = rows
    if (!cell.classList.contains(MOVED_CELL_CLASS)) continue
    row?.insertBefore(cell, next)
    cell.classList.remove(MOVED_CELL_CLASS)
  }
}
