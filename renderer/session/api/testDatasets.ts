/*
 * Reads the stored test datasets: a paged list, the detail of one with its fix results, its
 * differences, and the address of either PDF. The `dataset_id` from the list leads to the other
 * three. The fetching functions give a promise of an envelope, while `getTestDatasetPdfURL`
 * returns its text at once.
 */
import { generateDownloadUrl } from '../generateDownloadUrl'
import type { PageInfo } from '../protocol/CompareInfo'
import type { DiffId, DiffRecord, OcrElement } from '../protocol/DiffRecord'
import { path } from '../request/path'
import { request } from '../request/request'
import type { ApiEnvelope, Id, Paged, Query } from '../request/types'

/** A comparison whose wrong differences were reported, kept to check later versions of the server against. */
export interface TestDataset {
  dataset_id: Id
  compare_id: number
  file1_name: string
  file2_name: string
  wrong_count: number
  fixed_count: number
  fix_status: string
  commit_hashes?: string[]
  compare_created_utc?: number
}

export interface FixResult {
  wrong_id: DiffId
  fixed: boolean
  commit_hash?: string
  remark?: string
}

/**
 * `Partial` makes even `dataset_id` optional here, so keep the id that the detail was asked with.
 */
export interface TestDatasetDetail extends Partial<TestDataset> {
  status?: number
  diff_count?: number
  quenvar_recognition_issue_count?: number
  file1_page_info?: PageInfo[]
  file2_page_info?: PageInfo[]
  fix_results?: FixResult[]
}

/**
 * `result` may be missing, and `fetchTestDatasetData` does not pass the answer through
 * `readDiffAnswer`, so its caller has to handle that.
 */
export interface TestDatasetData {
  result?: ((DiffRecord & { fix_result?: FixResult }) | OcrElement)[]
}

export function fetchTestDatasets(params?: Query) {
  return request<ApiEnvelope<Paged<TestDataset>>>({ url: '/datasets', params })
}

export function fetchTestDatasetDetail(datasetId: Id) {
  return request<ApiEnvelope<TestDatasetDetail>>({ url: path`/datasets/${datasetId}` })
}

export function fetchTestDatasetData(datasetId: Id) {
  return request<ApiEnvelope<TestDatasetData>>({ url: path`/datasets/${datasetId}/data` })
}

export function getTestDatasetPdfURL(datasetId: Id, side: 'file1' | 'file2'): string {
  return generateDownloadUrl(path`/datasets/${datasetId}/files/${side}/download_pdf`)
}
