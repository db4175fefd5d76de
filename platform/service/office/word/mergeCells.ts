import { type Block, type Cell, type Row, runsText } from '../OfficeDocument'

const isOnlyNumber = (block: Block) =>
  block.kind === 'paragraph' && runsText(block.runs).trimEnd().length <= (block.numberLength ?? 0)

/** Moves what a part of a merged cell holds into that. */
export function takeIn(merged: Cell, part: Cell): void {
  // an empty line that is numbered counts, but nobody sees it
  merged.blocks.push(...part.blocks.splice(0).filter((block) => !isOnlyNumber(block)))
}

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
        takeIn(first, cell)
        cell.coveredBy = first
      }
      byColumn.set(column, first ?? cell)
      column += cell.colSpan
    }
    above = byColumn
  }
}
