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

/** Finds the cells over each row in a body of a table, which no merged cell leaves. */
function layOut(body: Element) {
  const rowsLeft = new Map<Cell | undefined, number>()
  /** What lies over the last row, by column. */
  let above: (Cell | undefined)[] = []
  for (const row of body.querySelectorAll<HTMLTableRowElement>(':scope > tr')) {
    const own = Array.from(row.cells).reverse()
    const columns: typeof above = []
    while (columns.length < above.length || own.length > 0) {
      const merged = above[columns.length]
      const cell = rowsLeft.get(merged) ? merged : own.pop()
      const width = cell?.colSpan ?? 1
      for (let column = 0; column < width; column++) columns.push(cell)
    }
    const cells = [...new Set(columns)].filter((cell) => cell !== undefined)
    for (const cell of cells) rowsLeft.set(cell, (rowsLeft.get(cell) ?? cell.rowSpan) - 1)
    known.set(row, cells)
    above = columns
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
