import type { Passage, Table } from '../../documents/Passage'
import type { Counterparts } from './Counterparts'
import { findPairedRows, matchTables } from './matchTables'

/** Tells whether two passages may stand for each other, however alike they are. */
export type MayPair = (left: Passage, right: Passage) => boolean

/** Whether two tables stand in different cells. That can't be told where a row has got more cells. */
function standApart({ within: a = [] }: Table, { within: b = [] }: Table): boolean {
  const isSameForm = a.length === b.length && a.every(({ of }, depth) => of === b[depth].of)
  return isSameForm && a.some(({ index }, depth) => index !== b[depth].index)
}

/** Whether two tables of one document, which both stand in cells, do so in different ones. */
const areInOtherCells = ({ within: a }: Table, { within: b }: Table) => Boolean(a?.length && b?.length) && a !== b

/**
 * Passages are aligned in their order, which stays the same when a table's last row goes to the table in the next cell.
 * Word documents tell where a table begins and ends: if some rows were taken for those of another one, this gives what
 * tells them apart. A table that was parted in two, or joined with the one behind it, keeps its rows.
 */
export function findTablesApart(pairs: readonly Counterparts[]): MayPair | undefined {
  const rows = findPairedRows(pairs).filter((tables) => tables.every(({ node }) => node !== undefined))
  const matches = matchTables(rows.filter(([a, b]) => !standApart(a, b)))
  const [rights, lefts] = [new Map(matches), new Map(matches.map(([a, b]) => [b, a]))]
  const areApart = (a: Table, b: Table) => {
    const [other, own] = [rights.get(a), lefts.get(b)]
    if (standApart(a, b) || (other && own && other !== b)) return true
    const isNested = a.within?.length === b.within?.length
    return isNested && ((own && areInOtherCells(own, a)) || (other && areInOtherCells(other, b)))
  }
  if (!rows.some(([a, b]) => areApart(a, b))) return undefined
  return ({ table: a }, { table: b }) => !a || !b || !areApart(a, b)
}
