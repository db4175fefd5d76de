/*
 * Reads workflow tasks and acts on their comparisons. `getTasks` lists the tasks grouped by
 * project, and `getTaskCompares` gives a task's statuses with its comparisons in `fileList`;
 * repeating, cancelling and commenting then work on one comparison by its id. The reads wait for
 * `POLL_TIMEOUT_MS`, the upload sets 0, and the other calls leave the time limit to `request`.
 */
import type { CompareRecord } from '../protocol/CompareRecord'
import { path } from '../request/path'
import { request } from '../request/request'
import { POLL_TIMEOUT_MS } from '../request/timeouts'
import type { ApiEnvelope, CallerOptions, Id, Paged, Query } from '../request/types'

export interface WorkflowTask {
  id: number
  run_name: string
  created_utc: number
}

/** The tasks of one project. */
export interface TaskGroup {
  /** The key of the group. */
  task_ids: string
  project_id: Id
  project_name: string
  project_updated_utc?: number
  task_info: WorkflowTask[]
}

export interface TaskCompare
  extends Pick<CompareRecord, 'id' | 'name1' | 'name2' | 'status' | 'progress_data' | 'result'> {
  /** Null while the server has no count. */
  total_diff: number | null
  manual?: boolean
  need_cmp?: boolean
  canceled?: boolean
  task_blocked?: boolean
  display?: boolean
  file2_username?: string
  file2_updated_utc?: number
  comments?: string
}

/**
 * The two statuses have the names that `getTaskTextByStatus` reads, so this object can be handed
 * to it as it is.
 */
export interface TaskInfo {
  taskName: string
  taskPrompt?: string
  /** Both are codes of `TASK_STATUS`. */
  taskStatus: number
  controlStatus: number
  fileList: TaskCompare[]
}

export function getTasks(params?: Query) {
  return request<ApiEnvelope<Paged<TaskGroup>>>({ url: '/tasks/groups', params, timeout: POLL_TIMEOUT_MS })
}

export function getTaskCompares(params?: Query) {
  return request<ApiEnvelope<TaskInfo>>({ url: '/tasks/compares', params, timeout: POLL_TIMEOUT_MS })
}

/** Uploads a task's document. Like every upload it takes as long as the line needs. */
export function compare(data: FormData, options?: CallerOptions) {
  // The caller's options are spread last, so a `timeout` among them would replace the 0.
  return request({ url: '/tasks/compares', method: 'POST', data, timeout: 0, ...options })
}

export function reCompare(compareId: Id) {
  return request({ url: path`/tasks/re-compare/${compareId}`, method: 'POST' })
}

export function cancelCompare(compareId: Id) {
  // The id travels in `params` here, but in the path for `reCompare` and in the body for
  // `commentCompare`.
  return request({ url: '/tasks/cancel-compare', method: 'POST', params: { compare_id: compareId } })
}

export function commentCompare(compareId: Id, comments: string) {
  return request({ url: '/tasks/comment-compare', method: 'POST', data: { compare_id: compareId, comments } })
}

export function getTaskPermission(taskId: Id) {
  return request<ApiEnvelope<{ user_task_permission_name: string; user_task_permission: number }>>({
    url: path`/tasks/${taskId}/permission`,
    timeout: POLL_TIMEOUT_MS,
  })
}
