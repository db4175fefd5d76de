import type { CancelSource } from '@/session/request/cancellation'
import type { CompareConfig } from './CompareConfig'

/** Seconds since 1970; the server sends some of them as text. */
type Timestamp = number | string | null

export interface CompareTimeTable {
  process_start_time?: Timestamp
  process_finished_time?: Timestamp
  parse1_start_time?: Timestamp
  parse2_start_time?: Timestamp
  parse1_end_time?: Timestamp
  parse2_end_time?: Timestamp
}

export interface CompareProgress {
  /** Percent, 0 to 100. */
  progress?: number
  file1_page?: number
  file2_page?: number
  seconds_per_page?: number
}

export interface ArchiveFile {
  name: string
  /** Bytes. */
  size: number
  checksum: string
  export_file?: string
}

export interface ArchiveFolder {
  file1: { name: string; files: ArchiveFile[] }
  file2: { name: string; files: ArchiveFile[] }
  /** The pairs that the server proposes, by file name. */
  matches: [left: string, right: string][]
}

/** One row of a comparison list. */
export interface CompareRecord {
  id: number
  uuid?: string
  user_compare_id?: number
  name?: string
  name1?: string
  name2?: string
  /** Added by the client: the subfolder in which a folder's document lies. */
  folder1?: string
  folder2?: string
  /** File ids. */
  file1?: number
  file2?: number
  /** 1 a file pair, 2 a folder comparison. */
  type: number
  /** -1 at the top level, else the folder comparison that the pair belongs to. */
  parent?: number
  /** One of `DiffStatus`. */
  status: number
  progress_data?: CompareProgress | null
  total_diff?: number
  /** Percent. */
  similarity?: number | null
  /** The repeat-check project that the pair belongs to, under either name. */
  container_id?: number
  containerId?: number
  config?: CompareConfig
  err_msg?: string
  result?: string
  time_table?: CompareTimeTable | null
  parse_utc?: Timestamp
  finished_utc?: Timestamp
  created_utc?: number
  updated_utc?: number
  upload_at?: number
  /** The owner, under either name. */
  uid?: number
  user_id?: number
  nickname?: string
  username?: string
  origin_id?: string
  company?: string
  display_department?: string
  bu_name?: string
  is_shared?: boolean
  is_demo?: boolean
  is_compressed_folder?: boolean
  comefrom?: string
  /** Only when the query asks for it. */
  compressed_folder?: { folder: ArchiveFolder }

  // added by the client
  /** A re-analysis of this row is being started. */
  re_parsing?: boolean
  /** That side's file is picked to start a new comparison from. */
  file1_check?: boolean
  file2_check?: boolean
  /** The row stands for an upload in the queue; `sources` and `progress` are that upload's. */
  toUpload?: boolean
  sources?: CancelSource
  progress?: number | null
}

/** The body of POST /compares. Absent keys do not filter. */
export interface CompareListQuery {
  /** Counted from 1. */
  page?: number
  /** 0 lists a whole container. */
  size?: number
  /** "wait_upload", "waiting", "comparing", "done", "failed" or "wait_pair". */
  status?: string
  /** "1" single comparisons, "2" batch comparisons. */
  type?: string
  cmp_id?: number | string
  fname?: string
  uname?: string | string[]
  /** Bounds of the upload time in seconds; text when restored from the address. */
  start?: number | string
  end?: number | string
  search?: string
  origin_id?: string
  feedback?: string
  order_by?: string
  desc?: boolean
  /** Comparison numbers joined by ",". */
  exclude_cmp_ids?: string
  parent?: number
  task_id?: number
  container_type?: string
  container_id?: number | string
  compressed_folder?: boolean
  sse?: boolean
}

/** A file of an earlier comparison, picked to start a new one from without uploading it again. */
export interface CheckedHistoryFile {
  /** The side of the row that the file came from. */
  key: 1 | 2
  /** Comparison id and file id joined by "-", as the upload form sends it. */
  compareId: string
  id: number
  fileId: number
  name: string
}
