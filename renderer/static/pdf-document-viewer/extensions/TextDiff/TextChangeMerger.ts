/*
 * Gathers text changes into a run and rewrites the run as one removed and one added record if it
 * holds more than one mark. Queued changes reach the map only when the run is merged, while
 * addChange stores them at once. The final list is read from the map alone, so the last run has to
 * be merged first.
 */
import { sumBy } from 'lodash-es'
import { byAnchor, getRelationKey, type TextChange, TextChangeType, type TextRange } from './TextChange'

/** Collects a run of changes that lie close together, and makes one replacement of it. */
export class TextChangeMerger {
  readonly changesMap = new Map<string, TextChange>()
  tempChanges: TextChange[] = []

  addTempChange(change: TextChange): void {
    this.tempChanges.push(change)
  }

  addChange(change: TextChange): void {
    this.changesMap.set(change.id, change)
  }

  /** A run that is one mark already stays as it is. */
  mergeTempChange(): void {
    const run = this.tempChanges
    // Partners share a relation key, so a replacement's two halves count as one mark. An empty run
    // gives size 0 and stores nothing.
    const isOneMark = new Set(run.map(getRelationKey)).size <= 1
    for (const change of isOneMark ? run : toReplacement(run)) this.addChange(change)
    this.tempChanges = []
  }

  getFinalChanges(): TextChange[] {
    return [...this.changesMap.values()]
  }
}

/**
 * Needs at least one record on each side, since the ids fall back to the first of each.
 */
function toReplacement(run: readonly TextChange[]): TextChange[] {
  const isInBoth = ({ changeType, changed }: TextChange) => changeType === TextChangeType.SWAP || !changed
  const before = run.filter((change) => change.removed || isInBoth(change)).sort(byAnchor)
  const after = run.filter((change) => change.added || isInBoth(change)).sort((a, b) => a.indexes[0] - b.indexes[0])
  const anchorIndexes = span(before.map((change) => change.anchorIndexes))
  const indexes = span(after.map((change) => change.indexes))

  // The halves need different ids, or the second would overwrite the first in the map. With u and
  // r before and only u after, the added half takes u and the removed half r.
  const addedId = (after.find(({ id }) => id !== before[0].id) ?? after[0]).id
  const removedId = (before.find(({ id }) => id !== addedId) ?? before[0]).id
  const half = (side: TextChange[], id: string, otherId: string) => ({
    id,
    relatedIds: [otherId],
    value: side.map(({ value }) => value).join(''),
    count: sumBy(side, 'count'),
    changeType: TextChangeType.REPLACE,
    changed: true,
    removed: side === before,
    added: side === after,
  })
  // Each half is an empty range in the text it is absent from: with indexes [3, 6], the removed
  // half gets [3, 3].
  return [
    { ...half(before, removedId, addedId), anchorIndexes, indexes: [indexes[0], indexes[0]] },
    { ...half(after, addedId, removedId), anchorIndexes: [anchorIndexes[0], anchorIndexes[0]], indexes },
  ]
}

function span(ranges: readonly TextRange[]): TextRange {
  const bounds = ranges.flat()
  return [Math.min(...bounds), Math.max(...bounds)]
}
