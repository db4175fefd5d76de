import { countBy, uniq } from 'lodash-es'
import type { Table } from '../../documents/Passage'
import type { Counterparts } from './Counterparts'
import { heaviestChain } from './heaviestChain'

/** The two tables of each two rows that stand for each other. */
export const findPairedRows = (pairs: readonly Counterparts[]): [Table, Table][] =>
  pairs.flatMap(({ left, right }) =>
    left.flatMap(({ table: a }) => right.flatMap(({ table: b }): [Table, Table][] => (a && b ? [[a, b]] : []))),
  )

/** The tables of the left with those of the right that have most rows in common with them, in their order. */
export function matchTables(rows: readonly [Table, Table][]): [Table, Table][] {
  const [left, right] = [0, 1].map((side) => uniq(rows.map((tables) => tables[side])))
  const shared = countBy(rows, ([a, b]) => [left.indexOf(a), right.indexOf(b)].join())
  const matches = Object.entries(shared).map(([places, count]) => {
    const [a, b] = places.split(',').map(Number)
    // of several that have as many, the one in the same place
    return { left: a, right: b, weight: count - Math.abs(a - b) * 1e-6 }
  })
  return heaviestChain(matches).map((match) => [left[match.left], right[match.right]])
}
