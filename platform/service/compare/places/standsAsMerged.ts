import type { PlacedChange } from '../comparePassages'
import { cellsOf } from '../describe/describeChanges'
import { SIDES } from './findSharedCells'

/**
 * Whether the text of a merged cell stands in the other document where it would if that had the same cell, but no lines between
 * its columns: it then looks like a text for the one column in which it is aligned.
 */
export function standsAsMerged({ cells, pair }: PlacedChange): boolean {
  const side = SIDES.find((own) => cells?.[own].tokens.length)
  const merged = side && cells?.[side]
  const [own, other] = (side === 'right' ? SIDES.toReversed() : SIDES).map((each) => cellsOf(pair[each]))
  if (!merged || own.length !== other.length) return false
  const first = own.findIndex(({ tokens }) => tokens[0] === merged.tokens[0])
  const next = own.findIndex(({ isRest }, column) => column > first && !isRest)
  const last = (next < 0 ? own.length : next) - 1
  const middle = (first + last) / 2
  const { align } = merged
  const columns = align ? { center: [middle], right: [last], justify: [first] }[align] : [first, middle]
  const column = other.findIndex(({ tokens }, at) => at >= first && tokens.length > 0)
  return columns.some((each) => Math.abs(column - each) < 1)
}
