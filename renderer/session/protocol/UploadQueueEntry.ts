import type { CancelSource } from '@/session/request/cancellation'
import type { CompareConfig } from './CompareConfig'

type UploadType = 'compare' | 'compare_zip' | 'similarity' | 'otm_upload'

export interface UploadQueueEntry {
  id: string
  type: UploadType
  formData: FormData
  /** `sources.cancel()` ends the upload, or keeps it from starting. */
  sources: CancelSource
  /** Whole percent; null until the request reports any. */
  progress: number | null
  /** The comparison, or the folder comparison that the pair or the archives belong to. */
  compareId?: number
  /** Absent for a side that reuses an uploaded file by its id. */
  name1?: string
  name2?: string
  config?: CompareConfig
  /** The repeat-check project. */
  projectId?: number
}

export interface ArchiveUpload {
  folder_id: number
  /** The form with both archives. */
  file: FormData
}

/** What a dialog hands to the queue. */
export type UploadItem =
  | { type: 'compare'; formData: FormData }
  | { type: 'compare_zip'; formData: FormData; compareId: number }
  | { type: 'similarity'; formData: FormData; projectId: number }
  | { type: 'otm_upload'; formData: FormData; [shownInList: string]: unknown }
