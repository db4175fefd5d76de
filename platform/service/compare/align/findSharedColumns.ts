import { max } from 'lodash-es'
import { type Passage, type Table, tokensOf } from '../../documents/Passage'
import { keyOf } from '../../documents/Token'
import type { Counterparts } from './Counterparts'
import { matchColumns } from './matchColumns'
import { findPairedRows, matchTables } from './matchTables'

/** The rows that have a cell for each column. The name of a sheet and its notes go over all of them. */
function gridOf({ rows }: Table): Passage[] {
  // a sheet may have more rows than a function takes arguments
  const width = max(rows.map(({ cells = [] }) => cells.length))
  return rows.filter(({ cells = [] }) => cells.length === width)
}

/** The columns that say anything. */
function columnsOf(table: Table) {
  const grid = gridOf(table).map(({ cells = [] }) => cells)
  return (grid[0] ?? [])
    .map((_, column) => ({
      column,
      texts: grid.map((cells) => cells[column].tokens.map(keyOf).join(' ')).filter((text) => text !== ''),
    }))
    .filter(({ texts }) => texts.length > 0)
}

/** Whether a file states its columns, or lines part them. */
const isCertain = ({ node, isGrid }: Table) => node !== undefined || isGrid

function inColumns(row: Passage, columns: readonly number[]): Passage {
  const cells = columns.flatMap((column) => row.cells?.[column] ?? [])
  return { ...row, cells, tokens: tokensOf(cells), numbering: columns[0] === 0 ? row.numbering : 0 }
}

/**
 * Where one of two tables has more columns, gives the rows of both with those alone that they share: beside a long remark in
 * a new column a row is still the same one.
 */
export function findSharedColumns(pairs: readonly Counterparts[]): Map<Passage, Passage> {
  const parts = new Map<Passage, Passage>()
  for (const tables of matchTables(findPairedRows(pairs).filter((tables) => tables.every(isCertain)))) {
    const [left, right] = tables.map(columnsOf)
    const shared = left.length === right.length ? [] : matchColumns(left, right)
    if (shared.length < Math.min(left.length, right.length)) continue
    for (const [index, side] of (['left', 'right'] as const).entries()) {
      for (const row of gridOf(tables[index])) {
        const part = inColumns(
          row,
          shared.map((match) => match[side]),
        )
        if (part.tokens.length > 0) parts.set(row, part)
      }
    }
  }
  return parts
}
