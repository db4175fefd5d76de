import { difference, union } from 'lodash-es'
import { createSaveQueue } from '@/session/createSaveQueue'
import type { DiffId } from '@/session/protocol/DiffRecord'
import type { DiffItem } from '@/store/formatDiff'
import type { PairSource } from './PairSource'
import { getSameTextDiffIds } from './sameText'

/** Ignores a point with all that say the same, or takes that back. */
export function useIgnoredPoints(source: PairSource) {
  const { result } = source
  const save = createSaveQueue()

  async function toggle(point: DiffItem) {
    // The page may show another pair by now, in which these ids mean other points.
    if (!result.diffResult.includes(point)) return
    const sameText = getSameTextDiffIds(result.diffResult, point, source.textOf)
    const change = result.ignoreDiffIds.includes(point.id) ? difference : union
    await source.saveIgnored(change(result.ignoreDiffIds, sameText))
  }

  return function handleIgnoreDiffId(id: DiffId) {
    const point = result.diffResult.find((each) => each.id === id)
    if (point) save(() => toggle(point))
  }
}
