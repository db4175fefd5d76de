import { CONVERT_STATUS, CONVERT_TYPE, type ConvertTask } from '../protocol/ConvertTask'
import { path } from '../request/path'
import { request } from '../request/request'
import { POLL_TIMEOUT_MS } from '../request/timeouts'
import type { ApiEnvelope, Id, Paged } from '../request/types'
import type { TextTable } from './codes'

export const CONVERT_STATUS_LABEL: TextTable = {
  [CONVERT_STATUS.CONVERTING]: '转换中...',
  [CONVERT_STATUS.SUCCESS]: '转换成功',
  [CONVERT_STATUS.FAIL]: '转换失败',
}

/** The kind of file that each conversion makes. */
export const CONVERT_RESULT_TYPE: TextTable = {
  [CONVERT_TYPE.WORD_TO_PDF]: 'PDF',
  [CONVERT_TYPE.PDF_TO_DOCX]: 'Word',
  [CONVERT_TYPE.PDF_TO_EXCEL]: 'Excel',
}

export interface ConvertTaskQuery {
  page: number
  size: number
  order_by?: string
  desc?: boolean
  /** Codes joined by ",". */
  status_list?: string
  type_list?: string
}

export function uploadConvertFile(file: File, fields: { type: number; force_ocr: boolean }) {
  const data = new FormData()
  for (const [name, value] of Object.entries(fields)) data.append(name, String(value))
  data.append('file', file)
  return request({ url: '/diff/convert-pdf', method: 'POST', data, timeout: 0 })
}

export function getConvertTasks(params: ConvertTaskQuery) {
  type Tasks = Paged<ConvertTask> & { page: number; size: number }
  return request<ApiEnvelope<Tasks>>({ url: '/diff/convert-pdf/list', params, timeout: POLL_TIMEOUT_MS })
}

export function downloadCovertResult(taskId: Id) {
  return request({ url: path`/diff/convert-pdf/${taskId}/download`, responseType: 'blob' })
}

/** `ids` are task ids joined by ",". */
export function batchDownloadCovertResult(params: { ids: string }) {
  return request({ url: '/diff/convert-pdf/batch-download', params, responseType: 'blob' })
}
