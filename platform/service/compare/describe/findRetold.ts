import type { Token } from '../../documents/Token'
import type { Change } from './describeChanges'

/** The first word on each side of a changed cell that has any, or that shows any of a merged cell's. */
const firstWords = ({ cells }: Change, of: 'tokens' | 'shown') =>
  cells ? [cells.left, cells.right].flatMap((cell) => cell[of]?.slice(0, 1) ?? []) : []

/**
 * Finds what only tells that a merged cell reaches to one more place, where that was told before: the text of the cell is new
 * or gone as a whole, or the place to the left belongs to the same two cells. `tellers` are the changes that told it.
 */
export function findRetold(changes: readonly Change[]): Record<'retold' | 'tellers', ReadonlySet<Change>> {
  const tellerOf = new Map<Token, Change>()
  for (const change of changes) {
    const words = firstWords(change, 'tokens')
    if (words.length === 1) tellerOf.set(words[0], change)
  }
  const isRetold = (change: Change) =>
    firstWords(change, 'tokens').length === 0 &&
    ((change.cells?.left.isRest && change.cells.right.isRest) ||
      firstWords(change, 'shown').some((word) => tellerOf.has(word)))
  const retold = changes.filter(isRetold)
  const tellers = retold.flatMap((change) => firstWords(change, 'shown').flatMap((word) => tellerOf.get(word) ?? []))
  return { retold: new Set(retold), tellers: new Set(tellers) }
}
