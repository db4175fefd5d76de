import { countBy, uniq } from 'lodash-es'
import type { Passage, Table } from '../documents/Passage'
import type { Counterparts } from './Counterparts'
import { heaviestChain } from './heaviestChain'

/** Tells whether two passages may stand for each other, however alike they are. */
export type MayPair = (left: Passage, right: Passage) => boolean

/** Whether two tables stand in different cells. That can't be told where a row has got more cells. */
function standApart({ within: a = [] }: Table, { within: b = [] }: Table): boolean {
  const isSameForm = a.length === b.length && a.every(({ of }, depth) => of === b[depth].of)
  return isSameForm && a.some(({ index }, depth) => index !== b[depth].index)
}

/** The tables of the left with those of the right that have most rows in common with them, in their order. */
function matchTables(rows: readonly [Table, Table][]): [Table, Table][] {
  const [left, right] = [0, 1].map((side) => uniq(rows.map((tables) => tables[side])))
  const shared = countBy(rows, ([a, b]) => [left.indexOf(a), right.indexOf(b)].join())
  const matches = Object.entries(shared).map(([places, weight]) => {
    const [a, b] = places.split(',').map(Number)
    return { left: a, right: b, weight }
  })
  return heaviestChain(matches).map((match) => [left[match.left], right[match.right]])
}

/**
 * Passages are aligned in their order, which stays the same when a table's last row goes to the table in the next cell.
 * Word documents tell where a table begins and ends: if some rows were taken for those of another one, this gives what
 * tells them apart. A table that was parted in two, or that is new, may have any rows.
 */
export function findTablesApart(pairs: readonly Counterparts[]): MayPair | undefined {
  const rows = pairs.flatMap(({ left, right }) =>
    left.flatMap(({ table: a }) =>
      right.flatMap(({ table: b }): [Table, Table][] =>
        a?.node === undefined || b?.node === undefined ? [] : [[a, b]],
      ),
    ),
  )
  const matches = matchTables(rows.filter(([a, b]) => !standApart(a, b)))
  const [rights, lefts] = [new Map(matches), new Map(matches.map(([a, b]) => [b, a]))]
  const areApart = (a: Table, b: Table) => standApart(a, b) || (rights.has(a) && lefts.has(b) && rights.get(a) !== b)
  if (!rows.some(([a, b]) => areApart(a, b))) return undefined
  return ({ table: a }, { table: b }) => !a || !b || !areApart(a, b)
}
