import { difference, union } from 'lodash-es'
import { showFailure } from '@/session/errors/showFailure'
import type { DiffId } from '@/session/protocol/DiffRecord'
import type { DiffItem } from '@/store/formatDiff'
import type { PairSource } from './PairSource'
import { getSameTextDiffIds } from './sameText'

/** Ignores a point with all that say the same, or takes that back. */
export function useIgnoredPoints(source: PairSource) {
  const { result } = source

  async function toggle(point: DiffItem) {
    // The page may show another pair by now, in which these ids mean other points.
    if (!result.diffResult.includes(point)) return
    const sameText = getSameTextDiffIds(result.diffResult, point, source.textOf)
    const change = result.ignoreDiffIds.includes(point.id) ? difference : union
    await source.saveIgnored(change(result.ignoreDiffIds, sameText))
  }

  /** The server takes the whole list, so each change waits for the one before, or it would undo it. */
  let saving: Promise<unknown> = Promise.resolve()

  return function handleIgnoreDiffId(id: DiffId) {
    const point = result.diffResult.find((each) => each.id === id)
    if (point) saving = saving.then(() => toggle(point)).catch(showFailure)
  }
}
