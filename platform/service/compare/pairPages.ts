import { difference, range, uniqBy } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import { tokensOf } from '../documents/Passage'
import { spanTokens } from '../documents/Span'
import type { Token } from '../documents/Token'
import type { ChangedPair } from './comparePassages'

/** A page of the left PDF and one of the right that hold the same text, or a part of it; or a page that only one has. */
export type PagePair = Partial<Record<Side, number>>

const pageOf = (token: Token | undefined) => token?.chars[0].page ?? -1

/** The tokens that both sides have. Where they have none in common, one text stands in the other's place. */
function sharedTokens({ left, right, changes }: ChangedPair): Token[][] {
  const sides = [tokensOf(left), tokensOf(right)]
  if (changes.length === 0) return sides
  const edits = changes.flatMap((change) => change.edits)
  const changed = new Set(edits.flatMap((edit) => [...spanTokens(edit.left), ...spanTokens(edit.right)]))
  const shared = sides.map((tokens) => tokens.filter((token) => !changed.has(token)))
  return shared.every(({ length }) => length > 0) ? shared : sides
}

function pairsOf(changedPair: ChangedPair): Required<PagePair>[] {
  const [left, right] = sharedTokens(changedPair)
  if (left.length === 0 || right.length === 0) return []
  const isOnOnePage = [left, right].every((tokens) => pageOf(tokens[0]) === pageOf(tokens.at(-1)))
  // a hyphen or a line break is no change, so the sides may differ by a few tokens
  return range(isOnOnePage ? 1 : left.length).map((index) => ({
    left: pageOf(left[index]),
    right: pageOf(right[Math.floor((index * right.length) / left.length)]),
  }))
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
