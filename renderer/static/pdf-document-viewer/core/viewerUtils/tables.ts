import type { ElementBlockInfo, ElementBlockTable } from '@engine/ElementBlockInfo'
import { ElementBlockType } from './constants'
import { isRectCovered, type Rect } from './geometry'

export type TableCellBlock = ElementBlockInfo & { index: number; cell: string; row: number; table: ElementBlockTable }

export interface TableColumnText {
  text: string
  col: number
  /** For a cell merged into one on its left: that cell's column. */
  sameAsCol?: number
}

export interface TableRowText {
  row: number
  cols: TableColumnText[]
}

type CellTexts = Record<string, { text: string }>

export function isTableCell(block?: ElementBlockInfo | null): block is TableCellBlock {
  return block?.type === ElementBlockType.TABLE_CELL
}

export function getCellRow(cellKey: string): number {
  return Number(cellKey.split('_')[0])
}

/** The key of the table's bottom right cell. */
export function getTableGridKey({ grid }: Pick<ElementBlockTable, 'grid'>): string {
  return `${grid.rows.length}_${grid.columns.length}`
}

/** `rows` are the distances of the inner row lines from the table's top edge. */
export function getTableRowOutlines({ outline, rows }: { outline: Readonly<Rect>; rows: readonly number[] }): Rect[] {
  const [left, top, right, bottom] = outline
  const edges = [top, ...rows.map((offset) => top + offset), bottom]
  return edges.slice(1).map((rowBottom, row) => [left, edges[row], right, rowBottom])
}

export function addRowOutlines(blocks: readonly ElementBlockInfo[]): ElementBlockInfo[] {
  return blocks.map((block) => {
    if (!isTableCell(block)) return block
    const { outline, grid } = block.table
    return { ...block, rowOutline: getTableRowOutlines({ outline, rows: grid.rows })[block.row] }
  })
}

/** A line that crosses a table row lies in every cell of that row, once the cells have their row outlines. */
export function isRectInElement(rect: Readonly<Rect>, block: ElementBlockInfo): boolean {
  return isRectCovered(rect, (isTableCell(block) && block.rowOutline) || block.outline)
}

/** The texts of all rows from the first to the last one that holds a selected cell. */
export function getTableRowsText(
  selected: readonly Pick<TableCellBlock, 'cell' | 'row'>[],
  table: ElementBlockTable,
  cellTexts: CellTexts,
  useTableCells: boolean,
): TableRowText[] {
  const texts = useTableCells ? table.cells : cellTexts
  const selectedRows = selected.map(({ cell }) => getCellRow(cell))
  const cellsPerRow = new Map<number, number>()
  for (const { row } of selected) cellsPerRow.set(row, (cellsPerRow.get(row) ?? 0) + 1)
  const widest = Math.max(...cellsPerRow.values())

  const rows: TableRowText[] = []
  const lastRow = Math.max(...selectedRows)
  for (let row = Math.min(...selectedRows); row <= lastRow; row++) {
    const cols = Array.from({ length: table.grid.columns.length + 1 }, (_, col) => readCell(table, texts, row, col))
    rows.push({ row, cols: cols.length > widest ? narrowRow(cols, widest) : cols })
  }
  return rows
}

function readCell(table: ElementBlockTable, texts: CellTexts, row: number, col: number): TableColumnText {
  const own = texts[`${row}_${col}`]
  if (own) return { text: own.text, col }
  const group = table.merged?.find((cells) => cells.some(([r, c]) => r === row && c === col))
  if (!group) return { text: '', col }
  const [anchorRow, anchorCol] = group[0]
  const text = texts[`${anchorRow}_${anchorCol}`]?.text ?? ''
  return anchorRow === row ? { text, col, sameAsCol: anchorCol } : { text, col }
}

/** Keeps only as many repeats of merged cells as it takes to be `width` entries wide. */
function narrowRow(cols: readonly TableColumnText[], width: number): TableColumnText[] {
  const kept = cols.filter(({ sameAsCol }) => sameAsCol === undefined)
  for (const repeat of cols) {
    if (kept.length >= width) break
    const anchor = kept.findIndex(({ col }) => col === repeat.sameAsCol)
    if (anchor >= 0) kept.splice(anchor + 1, 0, repeat)
  }
  return kept.map(({ text }, col) => ({ text, col }))
}
