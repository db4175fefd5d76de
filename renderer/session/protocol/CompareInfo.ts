import type { CompareConfig } from './CompareConfig'
import type { CompareId } from './DiffRecord'

export interface PageInfo {
  /** Counted from 0; some servers send it as text. */
  page: number | string
  /** Degrees by which the server found the page rotated. */
  ret_rotation?: number
  /** Points. */
  size?: [width: number, height: number]
}

/** Byte ranges by page number; key 0 holds what is needed before any page. */
export type RangeInfo = Record<string, [begin: number, end: number][]>

/** One comparison as the server describes it. File 1 stands on the left. */
export interface CompareInfo {
  id?: CompareId
  cmp_id: number
  file1_id: number
  file2_id: number
  file1_name: string
  file2_name: string
  file1_page_info?: PageInfo[]
  file2_page_info?: PageInfo[]
  file1_range_info?: RangeInfo | null
  file2_range_info?: RangeInfo | null
  /** "html", or anything else for PDF. */
  file1_render_mode?: string
  file2_render_mode?: string
  /** The owner. */
  uid?: number
  /** One of `DiffStatus`. */
  status?: number
  container_id?: number | null
  /** Percent. */
  similarity?: number | null
  /** False when the similarity comes from an older analysis. */
  show_similarity_ratio?: boolean
  config?: CompareConfig
  token?: string
  ocr_expire_msg?: string
}

export interface FileInfo {
  id: number
  name: string
  pageInfo?: PageInfo[]
  rangeInfo?: RangeInfo | null
}
