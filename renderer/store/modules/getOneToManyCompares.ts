import { t } from '@/base/i18n'
import { request } from '@/session/request/request'
import { POLL_TIMEOUT_MS } from '@/session/request/timeouts'
import type { ApiEnvelope, Id } from '@/session/request/types'

/** The main file against one of the others. */
export interface OtmCompare {
  id: number
  /** One of `DiffStatus`. */
  status: number
  file2_name?: string
}

/** Rejects when the answer names no comparisons, and no failure either. */
export async function getOneToManyCompares(containerId: Id) {
  const answer = await request<ApiEnvelope<OtmCompare[]> | null>({
    url: '/otm-common/compares',
    params: { container_id: containerId },
    timeout: POLL_TIMEOUT_MS,
  })
  if (!Array.isArray(answer?.data)) throw new Error(t('网络错误'))
  return answer
}
