import type { Cell, Row } from '../OfficeDocument'

/** Joins the cells that go on from the row above with the cell in which they began. Their text goes along. */
export function mergeCells(rows: readonly Row[], continued: ReadonlySet<Cell>): void {
  let above = new Map<number, Cell>()
  for (const { cells } of rows) {
    const byColumn = new Map<number, Cell>()
    let column = 0
    for (const cell of cells) {
      const first = continued.has(cell) ? above.get(column) : undefined
      if (first) {
        first.rowSpan += 1
        first.blocks.push(...cell.blocks.splice(0))
        cell.coveredBy = first
      }
      byColumn.set(column, first ?? cell)
      column += cell.colSpan
    }
    above = byColumn
  }
}
