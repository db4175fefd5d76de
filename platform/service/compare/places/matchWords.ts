import { diffArrays } from 'diff'
import { groupBy } from 'lodash-es'
import { keyOf, type Token } from '../../documents/Token'
import type { Match } from './findSharedCells'

/** Texts that differ in more words are no two readings of one table. */
const MOST_EDITS = 1500

/** The words that two texts have in the same order, and the others of each. */
function alignWords(left: readonly Token[], right: readonly Token[]) {
  const [a, b] = [left.map(keyOf), right.map(keyOf)]
  if (a.length === b.length && a.every((key, index) => key === b[index]))
    return { matches: left.map((token, index): Match => [token, right[index]]), removed: [], added: [] }
  const matches: Match[] = []
  const [removed, added]: Token[][] = [[], []]
  let [i, j] = [0, 0]
  for (const change of diffArrays(a, b, { maxEditLength: MOST_EDITS }) ?? []) {
    const [own, other] = [left.slice(i, i + change.count), right.slice(j, j + change.count)]
    if (change.removed) removed.push(...own)
    else if (change.added) added.push(...other)
    else matches.push(...own.map((token, index): Match => [token, other[index]]))
    if (!change.added) i += change.count
    if (!change.removed) j += change.count
  }
  return { matches, removed, added }
}

/** The words that two texts have in the same order. */
export const matchInOrder = (left: readonly Token[], right: readonly Token[]): Match[] =>
  alignWords(left, right).matches

/** The words that two texts have in common, also where they come in another order: as long as both have them as often. */
export function matchInAnyOrder(left: readonly Token[], right: readonly Token[]): Match[] {
  const { matches, removed, added } = alignWords(left, right)
  const others = groupBy(added, keyOf)
  const crossing = Object.entries(groupBy(removed, keyOf)).flatMap(([key, tokens]) =>
    others[key]?.length === tokens.length ? tokens.map((token, index): Match => [token, others[key][index]]) : [],
  )
  return [...matches, ...crossing]
}
