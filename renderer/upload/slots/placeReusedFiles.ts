import type { CheckedHistoryFile } from '@/session/protocol/CompareRecord'

/** The picked documents by slot: each on the side that it was picked from, or on the other when that one is taken. */
export function placeReusedFiles<Pick extends { key: CheckedHistoryFile['key'] }>(
  picks: readonly Pick[],
): (Pick | undefined)[] {
  const [first, second] = picks
  if (!first) return [undefined, undefined]
  // two from the same side keep the order in which they were picked
  return first.key === 1 || first.key === second?.key ? [first, second] : [second, first]
}
