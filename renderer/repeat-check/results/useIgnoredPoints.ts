import { useIgnoring } from '@/results/useIgnoring'
import type { DiffId } from '@/session/protocol/DiffRecord'
import type { PairSource } from './PairSource'
import { getSameTextDiffIds } from './sameText'

/** Ignores a point with all that say the same, or takes that back. */
export function useIgnoredPoints(source: PairSource) {
  const toggleIgnored = useIgnoring(source)

  return function handleIgnoreDiffId(id: DiffId) {
    const { diffResult } = source.result
    const point = diffResult.find((each) => each.id === id)
    if (point) toggleIgnored(id, getSameTextDiffIds(diffResult, point, source.textOf))
  }
}
