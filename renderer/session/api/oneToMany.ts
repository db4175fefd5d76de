import type { AnalysisRecord } from '../protocol/AnalysisRecord'
import type { CompareRecord } from '../protocol/CompareRecord'
import type { DiffContexts } from '../protocol/DiffContext'
import type { DiffId } from '../protocol/DiffRecord'
import type { MultiDiffRecord } from '../protocol/MultiDiffRecord'
import type { OtmCompareInfo, WordingIgnoreRule } from '../protocol/OtmCompareInfo'
import type { SearchedWord } from '../protocol/SearchedWord'
import { path } from '../request/path'
import { request } from '../request/request'
import type { ApiEnvelope, CallerOptions, Id, Paged, Query } from '../request/types'

/** One row of the list of one-to-many comparisons. */
export interface OtmProject extends Partial<Pick<OtmCompareInfo, 'data' | 'meta'>> {
  id: number
  /** One of `otmCompareStatus`. */
  status?: string
  /** The main file against each of the others. */
  compares?: CompareRecord[]
}

export interface OtmDisregards {
  otm_diff_ids?: DiffId[] | null
  otm_analys_ids?: number[] | null
}

export function otmUpload(data: FormData, options?: CallerOptions) {
  return request({ url: '/otm/upload', method: 'POST', data, ...options, timeout: 0 })
}

export function fetchOtmCompareList(params?: Query) {
  return request<ApiEnvelope<Paged<OtmProject>>>({ url: '/otm', params })
}

export function deleteOtmProject(id: Id) {
  return request({ url: path`/otm/${id}`, method: 'DELETE' })
}

export function redoOtmProject(id: Id) {
  return request({ url: path`/otm/${id}/redo`, method: 'POST' })
}

export function fetchOtmCompareInfo(id: Id, params?: Query) {
  return request<ApiEnvelope<OtmCompareInfo>>({ url: path`/otm/${id}`, params })
}

// The next three answers come without an envelope.

export function fetchOtmDiffData(id: Id) {
  return request<MultiDiffRecord[]>({ url: path`/otm/${id}/data` })
}

export function fetchAnalysisData(id: Id) {
  return request<AnalysisRecord[] | null>({ url: path`/otm/${id}/analysis-data` })
}

export function fetchHighlightData(id: Id) {
  return request<{ searched?: SearchedWord[] } | null>({ url: path`/otm/${id}/light-data` })
}

export function getOtmDisregard(id: Id) {
  return request<ApiEnvelope<{ disregards?: OtmDisregards | null; ignores?: WordingIgnoreRule[] | null }>>({
    url: path`/otm/${id}/disregard`,
  })
}

export function updateOtmDisregard(id: Id, data: OtmDisregards) {
  return request({ url: path`/otm/${id}/disregard`, method: 'PUT', data })
}

export function fetchOtmDiffContexts(containerId: Id, data: { diff_ids: DiffId[] }) {
  return request<ApiEnvelope<DiffContexts>>({ url: path`/otm/${containerId}/contexts`, method: 'POST', data })
}
