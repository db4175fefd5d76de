import { utils } from '@e965/xlsx'
import { clamp, sortedIndex, sortedLastIndex } from 'lodash-es'
import { Refusal } from '../../documents/Refusal'
import { type Cell, type Paragraph, plainRun, type Row, type Run, type Table } from '../OfficeDocument'
import type { Merge, Sheet, SheetCell } from './Sheet'

/** The most that used rows times used columns may come to. No browser shows a larger table. */
const MOST_CELLS = 2_000_000
/** How wide a column is, in characters, each of which takes `pixels`. */
const COLUMN_WIDTH = { least: 10, unwrapped: 24, most: 60, pixels: 8 }

function cellOf(runs: Run[], colSpan = 1, align?: Paragraph['align']): Cell {
  return { blocks: runs.length > 0 ? [{ kind: 'paragraph', runs, align }] : [], colSpan, rowSpan: 1 }
}

const ascending = (numbers: number[]) => [...new Set(numbers)].sort((a, b) => a - b)

/** The columns in which any of the sheets has a cell. */
export function usedColumns(...sheets: Sheet[]): number[] {
  return ascending(sheets.flatMap(({ cells }) => cells.map(({ column }) => column)))
}

/** Merges cells, unless that would cover a value: the value is compared, so it must be seen. */
function applyMerges(grid: Cell[][], rows: number[], columns: readonly number[], merges: readonly Merge[]) {
  const isMerged = ({ coveredBy, colSpan, rowSpan }: Cell) => coveredBy || colSpan * rowSpan > 1
  // merged cells never overlap, so those of an honest file find room
  let room = rows.length * columns.length
  for (const { top, left, bottom, right } of merges) {
    const [from, to] = [sortedIndex(columns, left), sortedLastIndex(columns, right)]
    const [first, last] = [sortedIndex(rows, top), sortedLastIndex(rows, bottom)]
    const size = Math.max(0, to - from) * Math.max(0, last - first)
    if (size < 2 || size > room) continue
    room -= size
    const [cell, ...covered] = grid.slice(first, last).flatMap((cells) => cells.slice(from, to))
    if (isMerged(cell) || covered.some((other) => other.blocks.length > 0 || isMerged(other))) continue
    Object.assign(cell, { rowSpan: last - first, colSpan: to - from })
    for (const other of covered) other.coveredBy = cell
  }
}

/** The width that a cell asks for, in characters. A long text may wrap, but a number on two lines is misread. */
function wantedWidth({ text, isNumber }: SheetCell): number {
  const width = text.replace(/[\u2e80-\uffff]/g, 'xx').length + 2
  return isNumber ? width : Math.min(width, COLUMN_WIDTH.unwrapped)
}

function columnHeading({ columnRanges }: Sheet, column: number, wanted = 0) {
  const { width = 0, isHidden } = columnRanges.find(({ first, last }) => first <= column && column <= last) ?? {}
  const { least, most, pixels } = COLUMN_WIDTH
  return {
    // half a number is a gap beside a column that only the other sheet has
    label: Number.isInteger(column) ? utils.encode_col(column) : '',
    isHidden,
    width: Math.round(pixels * clamp(Math.max(width, wanted), least, most)),
  }
}

/** A sheet as a table: its name, its used rows in the given columns, and what it holds beside them. */
export function layOutSheet(sheet: Sheet, columns: readonly number[] = usedColumns(sheet)): Table {
  const { name, cells } = sheet
  const rows = ascending(cells.map(({ row }) => row))
  if (rows.length * columns.length > MOST_CELLS) throw new Refusal(`工作表“${name}”的单元格过多，无法比对`)

  const grid = rows.map(() => columns.map(() => cellOf([])))
  const widths = columns.map(() => 0)
  for (const cell of cells) {
    const { row, column, text, exact, isNumber, isDate } = cell
    const run = { ...plainRun(text), key: isDate ? exact : undefined }
    const place = sortedIndex(columns, column)
    grid[sortedIndex(rows, row)][place] = cellOf([run], 1, isNumber ? 'right' : undefined)
    widths[place] = Math.max(widths[place], wantedWidth(cell))
  }
  applyMerges(grid, rows, columns, sheet.merges)

  const shownColumns = columns.length > 0 ? columns : [0]
  const wideRow = (runs: Run[], label = '', isHidden = false): Row => ({
    cells: [cellOf(runs, shownColumns.length)],
    heading: { label, isHidden },
  })
  return {
    kind: 'table',
    sheet: { name, columns: shownColumns.map((column, place) => columnHeading(sheet, column, widths[place])) },
    rows: [
      wideRow([{ text: name, format: { isBold: true } }], '表', sheet.isHidden),
      ...rows.map((row, index) => ({
        cells: grid[index],
        heading: { label: String(row + 1), isHidden: sheet.hiddenRows.has(row) },
      })),
      ...sheet.extras.map(({ runs, address }) => wideRow(runs, address)),
    ],
  }
}
