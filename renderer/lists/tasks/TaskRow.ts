import type { TaskCompare } from '@/session/api/tasks'

export type DocumentNumber = 1 | 2

/** What the user has chosen for a row and not yet got to the server. */
export interface PendingUpload extends Partial<Record<`upload_file${DocumentNumber}`, File>> {
  /** How much of both documents together has been sent, from 0 to 100. */
  progress: number
  /** The documents have not arrived. They can be sent again, or others chosen. */
  hasFailed?: boolean
}

export interface TaskRow {
  /** The comparison's id, or a placeholder's uuid. */
  id: number | string
  /** Absent in a placeholder: a pair that the user has added and the server does not know yet. */
  record?: TaskCompare
  upload?: PendingUpload
}
