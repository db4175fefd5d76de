import type { ArchiveFile, ArchiveFolder } from '@/session/protocol/CompareRecord'

/** The pairs that the server proposes. */
export type MatchList = Pick<ArchiveFolder, 'matches'>

/** One side of a pairing: a folder on this machine, or an archive that the server has unpacked. */
export interface FolderSide {
  folder: string
  fileNameList: string[]
  /** Where a folder was chosen: its files, and the names of those laid out in columns. */
  fileList?: File[]
  columnFileList?: string[]
  /** Where an archive was chosen: what it holds. */
  fileDetailList?: ArchiveFile[]
}

/** A confirmed pair of unpacked files. */
export interface FilePairEntry {
  file1_checksum: string
  file1_name: string
  file1_path?: string
  file1_size: number
  file2_checksum: string
  file2_name: string
  file2_path?: string
  file2_size: number
  is_html_compare: boolean
}
