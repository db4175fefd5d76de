/** A task's `status`. */
export const CONVERT_STATUS = { CONVERTING: 1, SUCCESS: 2, FAIL: 3 } as const

/** A task's `type`. */
export const CONVERT_TYPE = { WORD_TO_PDF: '1', PDF_TO_DOCX: '2', PDF_TO_EXCEL: '3' } as const

/** Bytes. A file to convert must be smaller. */
export const MAX_FILE_SIZE = 200 * 1024 * 1024

export interface ConvertTask {
  id: number
  name: string
  created_utc: number
  type: number | string
  status: number
  /** Why it failed, where the server says so. */
  err_msg?: string
}
