import type { CompareInfo } from '../protocol/CompareInfo'
import type { DiffContexts } from '../protocol/DiffContext'
import type { DiffId, DiffRecord, Rect } from '../protocol/DiffRecord'
import type { SyllabusItem } from '../protocol/SyllabusItem'
import { path } from '../request/path'
import { request } from '../request/request'
import { BROWSER_TIMEOUT_MS } from '../request/timeouts'
import type { ApiEnvelope, Id, Query } from '../request/types'
import { aboutShownResult } from './aboutShownResult'
import { type DiffAnswer, readDiffAnswer } from './readDiffAnswer'

// Pages count from 0. Boxes are in points of the unrotated page, from its top left.

export interface OcrChar {
  box: Rect
  text: string
}

export interface SearchConditions {
  word: string
  whole_word: boolean
  case_sensitive: boolean
}

export interface SearchHit {
  page: number
  chars: { box: Rect }[]
}

/** A paragraph, table or other element as the server recognised it. */
export interface PredictionBlock {
  /** In any letter case. */
  type: string
  index: number
  page: number
  outline: Rect
  /** The block goes on from the previous page. */
  continued?: boolean
  chars?: OcrChar[]
  /** Tables only. */
  cells?: Record<string, { chars?: OcrChar[] }>
  grid?: { rows: number[]; columns: number[] }
  merged?: [row: number, column: number][][]
}

export function fetchCompareInfo(compareId: Id, params?: Query) {
  return request<ApiEnvelope<CompareInfo>>({ url: path`/compares/${compareId}`, params })
}

export function fetchDiffData(compareId: Id) {
  return request<DiffAnswer>({ url: path`/compares/${compareId}/data` }).then(readDiffAnswer)
}

export function fetchDiffContexts(compareId: Id, diff_ids: readonly DiffId[]) {
  const url = path`/compares/${compareId}/contexts`
  return aboutShownResult(request<ApiEnvelope<DiffContexts>>({ url, method: 'POST', data: { diff_ids } }))
}

export function fetchSyllabus(compareId: Id, fileId: Id, params?: Query) {
  const url = path`/compares/${compareId}/files/${fileId}/syllabus`
  return request<ApiEnvelope<{ syllabus: SyllabusItem[] }>>({ url, params })
}

export function checkDifference(params: Query) {
  return request({ url: '/compares/check-difference', method: 'POST', params })
}

export function fetchOCRCharsByPage({ compareId, fileId, page }: { compareId: Id; fileId: Id; page: number }) {
  const url = path`/compares/${compareId}/files/${fileId}/pages/${page}/chars`
  return request<ApiEnvelope<{ chars: OcrChar[] }>>({ url })
}

export function searchDocument(compareId: Id, fileId: Id, params: SearchConditions) {
  return request<ApiEnvelope<SearchHit[]>>({ url: path`/compares/${compareId}/files/${fileId}/search`, params })
}

/** The page's blocks, grouped by kind. */
export function getElementBlockRecognition(compareId: Id, fileId: Id, page: number) {
  const url = path`/compares/${compareId}/files/${fileId}/pages/${page}/prediction`
  return request<ApiEnvelope<Record<string, PredictionBlock[]>>>({ url })
}

/** Compares one block of the left document with one of the right, named by their indexes. */
export function getElementCompareResult(compareId: Id, data: { lindex: number; rindex: number }) {
  const url = path`/compares/${compareId}/elements-compare`
  return request<ApiEnvelope<{ result: DiffRecord[] }>>({ url, method: 'POST', data })
}

/** The ids of the ignored differences. Every later change of them waits for this answer and the next. */
export function getDisregard(compareId: Id) {
  const url = path`/compare/${compareId}/disregard`
  return request<ApiEnvelope<DiffId[]>>({ url, timeout: BROWSER_TIMEOUT_MS })
}

export function updateDisregard(compareId: Id, data: { diff_ids: readonly DiffId[] }, askedAt?: number) {
  const url = path`/compare/${compareId}/disregard`
  return aboutShownResult(request({ url, method: 'PUT', data, timeout: BROWSER_TIMEOUT_MS }), askedAt)
}
