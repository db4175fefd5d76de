import type { Change } from './describeChanges'

/** The first word on each side of a changed cell that has any, or that shows any of a merged cell's. */
const firstWords = ({ cells }: Change, of: 'tokens' | 'shown') =>
  cells ? [cells.left, cells.right].flatMap((cell) => cell[of]?.slice(0, 1) ?? []) : []

/**
 * Finds what only tells that a merged cell reaches to one more place, where that was told before: the text of the cell is new
 * or gone as a whole, or the place to the left belongs to the same two cells.
 */
export function findRetold(changes: readonly Change[]): ReadonlySet<Change> {
  const told = new Set(
    changes.map((change) => firstWords(change, 'tokens')).flatMap((words) => (words.length === 1 ? words : [])),
  )
  const isRetold = (change: Change) =>
    firstWords(change, 'tokens').length === 0 &&
    ((change.cells?.left.isRest && change.cells.right.isRest) ||
      firstWords(change, 'shown').some((word) => told.has(word)))
  return new Set(changes.filter(isRetold))
}
