import type { Side } from '@/session/protocol/DiffRecord'
import type { Passage, Table } from '../../documents/Passage'
import type { Counterparts } from '../align/Counterparts'

/** The passage beside which one would stand that only the other document has. */
export interface Neighbour {
  passage: Passage
  after: boolean
}

/**
 * For each pair in which a side has no part the place where it would have one, unless it has no passages at all. That of
 * a row is in its own table, where the side has that.
 */
export function findNeighbours(pairs: readonly Counterparts[], side: Side): (Neighbour | undefined)[] {
  const first = pairs.find((pair) => pair[side].length > 0)?.[side][0]
  if (!first) return []
  const tableOf = (pair: Counterparts) => pair[side === 'left' ? 'right' : 'left'][0]?.table
  const tops = new Map<Table | undefined, Passage>()
  for (const pair of pairs.toReversed()) if (pair[side].length > 0) tops.set(tableOf(pair), pair[side][0])

  let reached: Neighbour = { passage: first, after: false }
  const ends = new Map<Table | undefined, Passage>()
  return pairs.map((pair) => {
    const [table, passage] = [tableOf(pair), pair[side].at(-1)]
    if (passage) {
      reached = { passage, after: true }
      ends.set(table, passage)
      return undefined
    }
    const [top, end] = [tops.get(table), ends.get(table)]
    if (!table || !top || end?.table === reached.passage.table) return reached
    return end ? { passage: end, after: true } : { passage: top, after: false }
  })
}
