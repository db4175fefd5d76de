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

export function getOneToManyCompares(containerId: Id) {
  return request<ApiEnvelope<OtmCompare[]>>({
    url: '/otm-common/compares',
    params: { container_id: containerId },
    timeout: POLL_TIMEOUT_MS,
  })
}
