import type { FindCell } from './ColumnedText'
import { findColumnEdges } from './findColumnEdges'
import { fillGrid } from './findGrids'
import { findLinedGrid } from './findLinedGrid'
import { findSpacedCells } from './findSpacedCells'
import { findSpacedRows } from './findSpacedRows'
import type { Stroke } from './joinRules'
import { splitAtEdges } from './splitAtEdges'
import { type Group, itemsOf } from './whiteSpace'

interface OpenTable {
  /** Its cells, row by row; a merged one leaves out the places that it covers. */
  cells: (Group | undefined)[][]
  /** Lines part its rows. */
  isRuled: boolean
  /** How many of the bands it takes. */
  count: number
}

/** The table without a grid that begins with the first of some bands: white space parts its columns. */
export function findOpenTable(
  bands: readonly Group[],
  level: readonly Stroke[],
  em: number,
  findCell?: FindCell,
): OpenTable | undefined {
  const edges = findColumnEdges(bands, em)
  const text = { bands: splitAtEdges(bands, edges, em), edges, em, findCell }
  const { rows, count } = findSpacedRows(text, level)
  if (count === 0) return undefined
  // the text below the table ran into its columns
  if (count < bands.length) return findOpenTable(bands.slice(0, count), level, em, findCell)
  const grid = findLinedGrid(text, level)
  const cells = grid ? fillGrid(grid, itemsOf(text.bands)) : findSpacedCells(rows, edges)
  return { cells, isRuled: grid !== undefined, count }
}
