import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { ArchiveFolder, CompareProgress, CompareTimeTable } from '@/session/protocol/CompareRecord'
import type { FileComment } from '@/session/protocol/FileComment'
import type { RepeatProject } from '../repeat/RepeatProject'

export const Status = { QUEUED: 1, COMPARING: 2, DONE: 3, FAILED: 4, AWAIT_UPLOAD: 16, AWAIT_MATCHED: 17 } as const
/** A project of the repeat check has its pairs as children, like a folder. */
export const Kind = { PAIR: 1, FOLDER: 2, PROJECT: 3 } as const
export const NO_PARENT = -1

/** 1 is the left document, 2 the right one. */
export type FileNumber = 1 | 2

export type ExportKind = 'excel' | 'annotations'

export interface Share {
  share_key: string
  enable_password: boolean
  password: string
  /** Days, or -1 for ever. */
  expire: number
  expires_at: number | null
}

/** What makes a comparison a pair of a workflow task. */
export interface TaskMembership {
  id: number
  /** The name of the document in the task's folder that is its document 1. Absent in a pair that a user added. */
  given?: string
  /** Its document 2 was taken away again. */
  canceled?: boolean
  remark?: string
}

/** The owner of a task's pair until somebody uploads its document 2. */
export const NO_OWNER = 0

/** What `comparison.json` holds. Times are seconds since 1970. */
export interface StoredComparison {
  id: number
  uuid: string
  /** The owner's account. */
  uid: number
  type: (typeof Kind)[keyof typeof Kind]
  parent: number
  status: (typeof Status)[keyof typeof Status]
  name?: string
  name1?: string
  name2?: string
  config: CompareConfig
  created_utc: number
  upload_at: number
  /** Its place in the queue while it waits: the lowest goes first. */
  ticket?: number
  finished_utc?: number
  time_table?: CompareTimeTable
  progress_data?: CompareProgress
  total_diff?: number
  similarity?: number
  /** Absent for a document that has no pages, or was not read. */
  file1_page_count?: number
  file2_page_count?: number
  /** How often each kind of export was made. */
  exports?: Partial<Record<ExportKind, number>>
  err_msg?: string
  /** The ids in its result count on from here. Each run gets ids of its own: a window may still show an earlier one. */
  idsFrom?: number
  /** The ids of the differences that an administrator has marked as mistakes. */
  wrongDiffs?: number[]
  ignoredDiffs?: (number | string)[]
  task?: TaskMembership
  share?: Share
  sharedWith?: number[]
  comments?: Partial<Record<FileNumber, FileComment[]>>
  /** Set for a folder whose documents come in two archives. */
  is_compressed_folder?: boolean
  /** For a folder made from archives, until its pairs are confirmed: what the archives held. */
  archives?: ArchiveFolder
  /** For a project of the repeat check. Its `status` only tells whether its documents have come. */
  repeatCheck?: RepeatProject
  /** For a project's pair: which of the project's documents it has. */
  places?: [left: number, right: number]
  /** For a project's pair: the `index` of each key element that the user has deleted. */
  deletedFindings?: number[]
}

export type StoredProject = StoredComparison & { repeatCheck: RepeatProject }

export const isProject = (comparison?: StoredComparison): comparison is StoredProject =>
  comparison?.type === Kind.PROJECT

export const nowInSeconds = () => Math.floor(Date.now() / 1000)

/** A file's id names its comparison and its side, so files need no index of their own. */
export const fileId = (comparisonId: number, file: FileNumber) => comparisonId * 10 + file

export const comparisonIdOf = (fileId: number) => Math.floor(fileId / 10)

export const isInProgress = (status: number) =>
  status === Status.AWAIT_UPLOAD ||
  status === Status.AWAIT_MATCHED ||
  status === Status.QUEUED ||
  status === Status.COMPARING
