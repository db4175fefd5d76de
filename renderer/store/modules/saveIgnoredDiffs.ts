import { difference, union } from 'lodash-es'
import { getDisregard, updateDisregard } from '@/session/api/compareResults'
import type { CompareId, DiffId } from '@/session/protocol/DiffRecord'
import { requireCompareId } from './requireCompareId'

interface ShownResult {
  compareDetail: { id?: CompareId }
  ignoreDiffIds: readonly DiffId[]
}

/**
 * Brings a change of the ignored differences to the server, and resolves with those that are ignored now. The server
 * takes whole lists: what another window or a colleague has ignored since this one loaded it stays, so that nobody's
 * work is lost.
 */
export async function saveIgnoredDiffs(
  { compareDetail, ignoreDiffIds }: ShownResult,
  ids: readonly DiffId[],
): Promise<DiffId[]> {
  const compareId = requireCompareId(compareDetail)
  const { data: stored } = await getDisregard(compareId)
  const diff_ids = union(difference(stored, difference(ignoreDiffIds, ids)), difference(ids, ignoreDiffIds))
  await updateDisregard(compareId, { diff_ids })
  return diff_ids
}
