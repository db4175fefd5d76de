import { difference } from 'lodash-es'
import { getDisregard, updateDisregard } from '@/session/api/compareResults'
import type { CompareId, DiffId } from '@/session/protocol/DiffRecord'
import { requireCompareId } from './requireCompareId'

interface ShownResult {
  compareDetail: { id?: CompareId }
  ignoreDiffIds: readonly DiffId[]
}

/**
 * Replaces the server's list of ignored differences. An empty list names none by which the server could tell that the
 * window shows an earlier run: it takes away only those that this window knows.
 */
export async function saveIgnoredDiffs({ compareDetail, ignoreDiffIds }: ShownResult, ids: DiffId[]): Promise<void> {
  const compareId = requireCompareId(compareDetail)
  const diff_ids = ids.length > 0 ? ids : difference((await getDisregard(compareId)).data, ignoreDiffIds)
  await updateDisregard(compareId, { diff_ids })
}
