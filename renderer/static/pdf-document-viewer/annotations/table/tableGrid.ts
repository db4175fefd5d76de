import { type RotatedBox, rotateGridPoints, rotateLinePositions } from '@viewer/core/viewerUtils'
import type { CellGroup } from './cellGroups'

/** The inside of a table: its lines, as distances from its top and its left edge, and its merged cells. */
export interface TableGrid {
  hLines: number[]
  vLines: number[]
  spanCellData: CellGroup[]
}

/** The grid of a table of this size after the table has been turned. On its side, rows become columns. */
export function turnGrid(table: RotatedBox, { hLines, vLines, spanCellData }: TableGrid): TableGrid {
  const fromH = rotateLinePositions(table, hLines, 'H')
  const fromV = rotateLinePositions(table, vLines, 'V')
  const isOnItsSide = table.rotation % 180 !== 0
  return {
    hLines: isOnItsSide ? fromV : fromH,
    vLines: isOnItsSide ? fromH : fromV,
    spanCellData: rotateGridPoints(spanCellData, hLines.length + 1, vLines.length + 1, table.rotation),
  }
}
