import { isEqual } from 'lodash-es'
import { type Passage, tokensOf } from '../../documents/Passage'
import { keyOf } from '../../documents/Token'
import type { Counterparts } from './Counterparts'

/** In pairs. A text that is longer has passages of its own by which both documents are aligned. */
const LONGEST = 30

const isParagraph = ({ kind }: Passage) => kind === 'paragraph'

/** Behind which pair, from a first one on, both documents have said the same, if they come to that. */
function findEndOfSame(pairs: readonly Counterparts[], from: number): number | undefined {
  let [left, right]: string[][] = [[], []]
  for (const [index, pair] of pairs.slice(from, from + LONGEST).entries()) {
    if (![...pair.left, ...pair.right].every(isParagraph)) return undefined
    left = [...left, ...tokensOf(pair.left).map(keyOf)]
    right = [...right, ...tokensOf(pair.right).map(keyOf)]
    const shared = Math.min(left.length, right.length)
    if (!isEqual(left.slice(0, shared), right.slice(0, shared))) return undefined
    if (left.length === right.length) return from + index + 1
    ;[left, right] = [left.slice(shared), right.slice(shared)]
  }
  return undefined
}

/**
 * Joins pairs that say the same when they are read one after the other. Short lines that recur, such as "Name" and "Date"
 * for each party, may be one paragraph in a print, and then some are paired with those of another party.
 */
export function joinSameTexts(pairs: readonly Counterparts[]): Counterparts[] {
  const joined: Counterparts[] = []
  for (let from = 0; from < pairs.length; ) {
    const end = findEndOfSame(pairs, from) ?? from + 1
    const own = pairs.slice(from, end)
    joined.push({ left: own.flatMap(({ left }) => left), right: own.flatMap(({ right }) => right) })
    from = end
  }
  return joined
}
