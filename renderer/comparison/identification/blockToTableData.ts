import { AnnotationType, type Rect } from '@viewer/core/viewerUtils'
import type { AnnotationData } from '@viewer/index'
import { BLOCK_MARGIN, createBlockRecord } from './createBlockRecord'
import type { IdentifiedBlock } from './IdentifiedBlock'
import { widenOutline } from './outlines'

export interface TableBlockData extends AnnotationData {
  /** By row and column the key of each cell, such as "1_2". Merged cells share the key of their first. */
  items: string[][]
  /** The heights of the rows and the widths of the columns, as fractions of the table's. */
  rowGroup: number[]
  colGroup: number[]
  outline: Rect
}

export function blockToTableData(block: IdentifiedBlock): TableBlockData {
  const { grid, outline } = block
  const merged = block.merged ?? []
  const columns = grid?.columns ?? grid?.cols ?? []
  const rows = grid?.rows ?? []

  const colGroup = toFractions(columns, outline[2] - outline[0])
  const rowGroup = toFractions(rows, outline[3] - outline[1])
  // A table without a line between rows is described with an empty row above its only one.
  if (rowGroup.at(-1) === 1) rowGroup.splice(-1, 0, 0)

  const anchors = new Map(merged.flatMap((group) => group.map((cell) => [cell.join('_'), group[0].join('_')])))
  const toKey = (row: number, column: number) => anchors.get(`${row}_${column}`) ?? `${row}_${column}`
  const items = rowGroup.map((_, row) => colGroup.map((_, column) => toKey(row, column)))

  // Without lines of its own a table's outline touches its text.
  const margin = block.type === 'borderless' ? BLOCK_MARGIN : 0
  const rect = widenOutline(outline, margin)
  return {
    ...createBlockRecord(block, AnnotationType.Table, rect),
    vLines: columns.map((offset) => offset + margin),
    hLines: rows.map((offset) => offset + margin),
    spanCellData: merged,
    items,
    rowGroup,
    colGroup,
    outline: rect,
  }
}

/** The parts into which lines at these offsets cut a length. */
function toFractions(offsets: readonly number[], length: number): number[] {
  return [...offsets, length].map((offset, index) => (offset - (offsets[index - 1] ?? 0)) / length)
}
