import { request } from '../request/request'
import { POLL_TIMEOUT_MS } from '../request/timeouts'
import type { ApiEnvelope } from '../request/types'

export interface QueuedPair {
  id: number
  name1?: string
  name2?: string
  created_utc: number
  /** 2 for a folder comparison. */
  type?: number
}

/** One item of the server's queue: a pair, or a folder, workflow task or repeat check with its pairs. */
export interface QueuedCompare extends QueuedPair {
  cmp_type: 'normal' | 'folder' | 'task' | 'similarity'
  /** For a task only. */
  project_name?: string
  run_name?: string
  /** For a repeat check only. */
  name?: string
  origin_id?: string
  user_compare_id?: number
  cmp_list?: QueuedPair[]
}

export interface PriorityEntry {
  id: number
  type: QueuedCompare['cmp_type']
}

/** The first item is the one that the server takes next. */
export function getCompareQueuingList() {
  return request<ApiEnvelope<QueuedCompare[]>>({ url: '/compares/waiting', timeout: POLL_TIMEOUT_MS })
}

/** Takes every item of the queue, in the new order. */
export function updateComparePriority(data: PriorityEntry[]) {
  return request({ url: '/compares/adjust-priority', method: 'PUT', data })
}
