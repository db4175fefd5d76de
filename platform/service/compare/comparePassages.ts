import { sortBy } from 'lodash-es'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { Side } from '@/session/protocol/DiffRecord'
import type { Passage } from '../documents/Passage'
import { alignCells } from './align/alignCells'
import { alignPassages } from './align/alignPassages'
import type { Counterparts } from './align/Counterparts'
import { type Change, describeChanges } from './describe/describeChanges'
import { findNeighbours, type Neighbour } from './describe/findNeighbours'
import { findRetold } from './describe/findRetold'
import { nameKinds } from './describe/nameKinds'
import { findRenumberedNotes, partNoteSigns } from './describe/partNoteSigns'

/** A change with the passages that it concerns. */
export interface PlacedChange extends Change {
  pair: Counterparts
  /** For a side that has no part in the pair, unless that side has no passages at all. */
  neighbours: Partial<Record<Side, Neighbour>>
}

export interface ChangedPair extends Counterparts {
  changes: PlacedChange[]
}

/** Aligns two lists of passages and tells what differs in each pair, the kinds that `config` ignores included. */
export function comparePassages(left: Passage[], right: Passage[], config: CompareConfig): ChangedPair[] {
  const pairs = alignPassages(left, right)
  alignCells(pairs)
  const unpaired = new Set(pairs.flatMap(({ left, right }) => (left.length && right.length ? [] : [...left, ...right])))
  const nameKind = nameKinds([left, right])
  const renumbered = findRenumberedNotes(pairs)
  // a Word document has no pages, but its print has
  const paged = left.some(({ tokens }) => tokens[0]?.chars.length) ? 'left' : 'right'
  const [besideLeft, besideRight] = (['left', 'right'] as const).map((side) => findNeighbours(pairs, side))
  const found = pairs.map((pair) => describeChanges(pair, unpaired, config))
  const { retold, tellers } = findRetold(found.flat())
  const changed = pairs.map((pair, index) => {
    const neighbours: PlacedChange['neighbours'] = { left: besideLeft[index], right: besideRight[index] }
    return {
      ...pair,
      page: (pair[paged].at(-1) ?? neighbours[paged]?.passage)?.tokens[0]?.chars[0]?.page,
      changes: found[index]
        .filter((change) => !retold.has(change))
        .map((change) => (tellers.has(change) ? { ...change, tellsMerge: true } : change))
        .map((change) => nameKind(change, pair))
        .flatMap((change) => partNoteSigns(change, renumbered))
        .map((change) => ({ ...change, pair, neighbours })),
    }
  })
  // footnotes come behind all the text, but a reader meets them on their pages
  return sortBy(changed, 'page')
}
