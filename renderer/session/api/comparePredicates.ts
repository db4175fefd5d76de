import type { CompareRecord } from '../protocol/CompareRecord'
import type { UploadQueueEntry } from '../protocol/UploadQueueEntry'
import type { Id } from '../request/types'
import { otmCompareStatus } from './codes'
import { isComparingStatus, isSameUploadingCompare } from './compareStatus'
import { DiffStatus } from './DiffStatus'

/** A comparison's row, or any record with the same status and type. */
type Row = Partial<Pick<CompareRecord, 'status' | 'type' | 'progress_data' | 'total_diff' | 'toUpload'>>

export const isFileCompare = (type?: number) => type === 1
export const isFolderCompare = (type?: number) => type === 2
export const isFolder = ({ type }: Row) => isFolderCompare(type)

export const isFinishedStatus = ({ status }: Row) =>
  status === DiffStatus.SUCCESS || status === DiffStatus.DONE_WITH_COMMENT
export const isDiffResultReadyStatus = ({ status }: Row) => status === DiffStatus.DIFF_RESULT_READY
export const isFailedStatus = ({ status }: Row) => status === DiffStatus.FAIL
export const isDeleteStatus = ({ status }: Row) => status === DiffStatus.DELETE
export const isWaitUploadStatus = ({ status }: Row) => status === DiffStatus.AWAIT_UPLOAD
export const isInitStatus = isWaitUploadStatus
export const isWaitMatchedStatus = ({ status }: Row) => status === DiffStatus.AWAIT_MATCHED
export const isQueuingStatus = ({ status }: Row) => status === DiffStatus.CREATE
export const otmIsFailedStatus = ({ status }: { status?: number | string }) => status === otmCompareStatus.exception

export function isCanRecompareStatus(row: Row): boolean {
  return row.status === DiffStatus.SUCCESS || isFailedStatus(row) || isFolder(row)
}

export function fileCompareIntermediateState(row: Row): boolean {
  return isComparingStatus(row) || isQueuingStatus(row)
}

/** Null progress data means "not begun". A row that says nothing about its progress is taken as settled. */
export function folderCompareIntermediateState(row: Row): boolean {
  if (isWaitUploadStatus(row)) return false
  return row.progress_data === null || (row.progress_data?.progress ?? 100) !== 100
}

/** Whether the server may still change the row. */
export function isNeedFreshFileStatus(row: Row): boolean {
  return isFolder(row) ? folderCompareIntermediateState(row) : fileCompareIntermediateState(row)
}

export function hasDiffingFiles(rows: readonly Row[]): boolean {
  return rows.some((row) => fileCompareIntermediateState(row) || isWaitUploadStatus(row) || row.toUpload)
}

/** The count of differences, or the empty text for a pair that has no result yet. */
export function formatterTotalDiff(row: Row): number | '' | undefined {
  return isFolder(row) || isFinishedStatus(row) || isDiffResultReadyStatus(row) ? row.total_diff : ''
}

/** The first entry of the upload queue that belongs to the comparison. */
export function getUploadingCompareFile(queue: readonly UploadQueueEntry[], compareId: Id) {
  return queue.find((entry) => isSameUploadingCompare(entry, compareId))
}
