import type { CompareRecord } from '../protocol/CompareRecord'
import type { RecheckAnswer } from '../protocol/RecheckFinding'
import { path } from '../request/path'
import { request } from '../request/request'
import { POLL_TIMEOUT_MS } from '../request/timeouts'
import type { ApiEnvelope, CallerOptions, Id, Paged, Query } from '../request/types'
import { aboutShownResult } from './aboutShownResult'

interface SimilaritySettings {
  /** One of `SIMILARITY_CHECK_MODE`. */
  similarity_check_mode?: number
  use_baseline?: boolean
  min_duplicate_chars?: number
  enable_related_party_check?: boolean
}

export interface SimilarityProjectRequest extends SimilaritySettings {
  name: string
  /** Texts that do not count as repeated. */
  templates: string[]
}

/** One repeat-check project. */
export interface SimilarityProject {
  id: number
  name: string
  /** One of `REPEAT_CHECK_STATUS`. */
  status: string
  config?: SimilaritySettings & {
    similar_threshold?: number
    /** The threshold is a fraction of 1, or a percentage when it is above 1. */
    cmp_config?: { similar_threshold?: number; use_rs_quenvar?: boolean }
  }
  /** `ignores` has keys when the project has texts that do not count as repeated. */
  meta?: { file_names?: string[]; ignores?: Record<string, unknown> | null }
  /** The ids of its comparisons. */
  items?: number[]
  /** Its result can be exported. */
  export?: boolean
  uid?: number
  user_id?: number
  nickname?: string
  company?: string
  created_utc?: number
  updated_utc?: number
  is_shared?: boolean
  is_demo?: boolean
  err_msg?: string
  container_id?: number

  /** Added by the client while the upload queue holds the project's documents, in percent. */
  uploadingProgress?: number
}

/** One pair of a project's documents. */
export type SimilarityCompare = CompareRecord

/** The element indexes of each document, in document order. */
export interface ElementsIndex {
  left: number[]
  right: number[]
}

/** A document's `file_name` and its properties. */
export type FileMeta = Record<string, string | number | null | undefined>

/** The chain of companies between two bidders. Link i joins nodes i and i + 1; direction "0" points forward. */
export interface CompanyRelation {
  path?: { nodes: { name: string }[]; links: { direction: string; desc: string }[] }
}

export interface CorrelationKey {
  index: number
  type: 'correlations' | 'recheck_relations'
  side?: 'left' | 'right'
}

export function getSimilarityProjects(params?: Query) {
  return request<ApiEnvelope<Paged<SimilarityProject>>>({
    url: '/similarity/projects',
    params,
    timeout: POLL_TIMEOUT_MS,
  })
}

export function createSimilarityProject(data: SimilarityProjectRequest) {
  return request<ApiEnvelope<{ id: number }>>({ url: '/similarity/projects', method: 'POST', data })
}

export function editSimilarityProjectName(id: Id, data: { name: string }) {
  return request({ url: path`/similarity/projects/${id}/name`, method: 'PUT', data })
}

export function deleteSimilarityProject(id: Id) {
  return request({ url: path`/similarity/projects/${id}`, method: 'DELETE' })
}

export function uploadSimilarityFiles(data: FormData, options?: CallerOptions) {
  return request({ url: '/similarity/projects/upload', method: 'POST', data, ...options, timeout: 0 })
}

export function exportSimilarityResult(id: Id) {
  return request({ url: path`/similarity/projects/${id}/excel`, responseType: 'blob' })
}

export function exportBiddingExcel(id: Id) {
  return request({ url: path`/similarity/projects/${id}/bidding-excel`, responseType: 'blob', timeout: 0 })
}

export function getTemplates(id: Id) {
  return request<ApiEnvelope<string[]>>({ url: path`/similarity/projects/${id}/templates` })
}

/** Answered without an envelope. */
export function getRecheckData(compareId: Id) {
  return request<RecheckAnswer>({ url: path`/similarity/compares/${compareId}/recheck-data` })
}

export function getFileMeta(compareId: Id) {
  return request<ApiEnvelope<{ left?: FileMeta; right?: FileMeta }>>({
    url: path`/similarity/compares/${compareId}/file-meta`,
  })
}

export function deleteCorrelation(compareId: Id, data: CorrelationKey) {
  return aboutShownResult(request({ url: path`/similarity/compares/${compareId}/correlation`, method: 'DELETE', data }))
}

/** Asks how the bidders are related. Without a chain the data is empty and the answer's message says why. */
export function getCompanyRelation(compareId: Id) {
  return request<ApiEnvelope<CompanyRelation | null>>({ url: path`/similarity/compares/${compareId}/company-relation` })
}

/** Answered without an envelope. */
export function getElementsIndexData(compareId: Id) {
  return request<ElementsIndex>({ url: path`/similarity/compares/${compareId}/elements-index/data` })
}
