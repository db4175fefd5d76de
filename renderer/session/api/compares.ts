import type { CompareConfig } from '../protocol/CompareConfig'
import type { CompareListQuery, CompareRecord } from '../protocol/CompareRecord'
import { path } from '../request/path'
import { request } from '../request/request'
import { POLL_TIMEOUT_MS } from '../request/timeouts'
import type { ApiEnvelope, CallerOptions, Id, Paged } from '../request/types'

type Created = ApiEnvelope<{ id: number }>

export function fetchCompareList(data: CompareListQuery) {
  return request<ApiEnvelope<Paged<CompareRecord>>>({
    url: '/compares',
    method: 'POST',
    data,
    timeout: POLL_TIMEOUT_MS,
  })
}

export function createNewCompare(data: { name?: string } = {}) {
  return request<Created>({ url: '/compares/new', method: 'POST', data })
}

/** Uploads one pair. Like every upload it takes as long as the line needs, unless the caller sets a time-out. */
export function startDiff(data: FormData, options?: CallerOptions) {
  return request({ url: '/compare', method: 'POST', data, timeout: 0, ...options })
}

/** Asks the server which of two folders' files belong together, by their names. */
export function fileRelation(data: { file1: string[]; file2: string[] }, options?: CallerOptions) {
  type Relation = ApiEnvelope<{ matches: [left: string, right: string][] }>
  return request<Relation>({ url: '/compare/file-relation', method: 'POST', data, ...options })
}

export function createCompareFolderTask(data: { folder1: string; folder2: string; name?: string }) {
  return request<Created>({ url: '/compare/create-folder', method: 'POST', data })
}

/** Names the two sides of a folder comparison that was made beforehand for a workflow task. */
export function createCompareFolderByTaskId(id: Id, data: { folder1_name: string; folder2_name: string }) {
  return request({ url: path`/tasks/projects/compare/${id}/folder`, method: 'POST', data })
}

/** The server takes a removal as a POST. */
export function deleteCompareItem(id: Id) {
  return request({ url: path`/compares/${id}`, method: 'POST' })
}

export function reAnalysis(id: Id, data?: { config?: CompareConfig }, params?: { force_ocr?: number }) {
  return request({ url: path`/launch-compare/${id}`, method: 'POST', data, params })
}

export function getProjectUserNames() {
  return request<ApiEnvelope<{ nickname: string }[]>>({ url: '/compares/usernames' })
}

export function getSameFileCompares(compareId: Id) {
  return request<ApiEnvelope<CompareRecord[]>>({ url: path`/compares/${compareId}/same-file-compares` })
}

export function createZipCompare() {
  return request<Created>({ url: '/compare/folder/compressed', method: 'POST' })
}

/** Uploads both archives, never with a time-out. */
export function uploadZip(data: FormData, options?: CallerOptions) {
  return request({ url: '/compare/folder/compressed/upload', method: 'POST', data, ...options, timeout: 0 })
}

/** Starts comparing the confirmed pairs of two archives. */
export function submitMatchCompare(id: Id, data: { config?: CompareConfig; file_pairs: object[] }) {
  return request({ url: path`/compare/folder/compressed/${id}`, method: 'POST', data })
}
