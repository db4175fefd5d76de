export const PageStatus = {
  /** Read here, and not handed to the server for correction. */
  NOT_CORRECT: 'not_correct',
  CORRECTING: 'correcting',
  /** Only ever set by the server. */
  CORRECTED: 'corrected',
} as const
export type PageStatus = (typeof PageStatus)[keyof typeof PageStatus]

export type DocId = string | number

/** A page that the user has read. The server knows it under its key in the local database. */
export interface HistoryData {
  doc_id: DocId
  /** Absent in what came back from the server. */
  doc_name?: string
  /** Counted from 0. */
  page: number
  status: PageStatus
  text: string
  /** Seconds since 1970. */
  created_at: number
}
