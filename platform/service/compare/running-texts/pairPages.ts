import { difference, range, uniq, uniqBy } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import { type Passage, tokensOf } from '../../documents/Passage'
import { spanTokens } from '../../documents/Span'
import type { Token } from '../../documents/Token'
import type { ChangedPair } from '../comparePassages'

/** A page of the left PDF and one of the right that hold the same text, or a part of it; or a page that only one has. */
export type PagePair = Partial<Record<Side, number>>

/** The tokens that both sides have. Where they have none in common, one text stands in the other's place. */
export function sharedTokens({ left, right, changes }: ChangedPair): Token[][] {
  const sides = [tokensOf(left), tokensOf(right)]
  if (changes.length === 0) return sides
  const edits = changes.flatMap((change) => change.edits)
  const changed = new Set(edits.flatMap((edit) => [...spanTokens(edit.left), ...spanTokens(edit.right)]))
  const shared = sides.map((tokens) => tokens.filter((token) => !changed.has(token)))
  return shared.every(({ length }) => length > 0) ? shared : sides
}

/** The pages on which passages begin and end. */
const endsOf = (passages: Passage[]) => {
  const filled = passages.filter(({ tokens }) => tokens.length > 0)
  return uniq([filled.at(0)?.tokens.at(0), filled.at(-1)?.tokens.at(-1)].flatMap((token) => token?.chars[0].page ?? []))
}

function pairsOf(changedPair: ChangedPair): Required<PagePair>[] {
  const ends = [endsOf(changedPair.left), endsOf(changedPair.right)]
  if (ends.some(({ length }) => length === 0)) return []
  if (ends.every(({ length }) => length === 1)) return [{ left: ends[0][0], right: ends[1][0] }]
  const [left, right] = sharedTokens(changedPair).map((tokens) => tokens.map(({ chars }) => chars[0].page))
  // a hyphen or a line break is no change, so the sides may differ by a few tokens
  return left.map((page, index) => ({ left: page, right: right[Math.floor((index * right.length) / left.length)] }))
}

/**
 * The pairs in reading order, and then the pages that share no text with any. `pageCounts` are those of the two
 * documents. Pages without text of their own go in pairs too, where both have as many.
 */
export function pairPages(body: readonly ChangedPair[], pageCounts: Record<Side, number>): PagePair[] {
  const pairs = uniqBy(body.flatMap(pairsOf), ({ left, right }) => `${left} ${right}`)
  const [left, right] = (['left', 'right'] as const).map((side) =>
    difference(
      range(pageCounts[side]),
      pairs.map((pair) => pair[side]),
    ),
  )
  if (left.length === right.length)
    return [...pairs, ...left.map((page, index) => ({ left: page, right: right[index] }))]
  return [...pairs, ...left.map((page) => ({ left: page })), ...right.map((page) => ({ right: page }))]
}
