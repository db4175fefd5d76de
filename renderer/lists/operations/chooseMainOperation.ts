/*
 * Picks at most one button, busy label or progress display for a row by going through its
 * conditions in a fixed order, where the first match wins. The order is the rule: upload states
 * come before results, results before errors, and errors before queueing and progress. The result
 * is plain data, so drawing it and carrying out its action are left to the caller.
 */
import { t } from '@/base/i18n'
import {
  isDiffResultReadyStatus,
  isFailedStatus,
  isQueuingStatus,
  isWaitMatchedStatus,
  isWaitUploadStatus,
} from '@/session/api/comparePredicates'
import { isComparingStatus } from '@/session/api/compareStatus'
import { DiffStatus } from '@/session/api/DiffStatus'
import type { CompareProgress, CompareRecord } from '@/session/protocol/CompareRecord'

export type MainAction = 'upload' | 'confirmPairs' | 'openResult' | 'showError'

export type MainOperation =
  | { kind: 'button'; label: string; action: MainAction; disabled?: boolean }
  | { kind: 'busy'; label: string }
  | { kind: 'status'; label: string; isFailure?: boolean }
  | { kind: 'progress'; percent: number; estimate?: string }

/**
 * What the caller must add, because the choice does not read it from the record.
 */
interface Circumstances {
  isFolder: boolean
  isInUploadQueue: boolean
  offersUpload: boolean
  offersResult: boolean
}

/** The one thing that a row's status calls for, if any. */
export function chooseMainOperation(row: CompareRecord, circumstances: Circumstances): MainOperation | undefined {
  const { isFolder, isInUploadQueue, offersUpload, offersResult } = circumstances
  const data = row.progress_data ?? {}
  // Empty data and a progress of 100 both count as no progress, so a comparison that has reached
  // 100 but is still comparing gets the busy label instead of a full bar.
  const hasProgress = Object.keys(data).length > 0 && data.progress !== 100
  const percent = Math.floor(data.progress ?? 0)

  if (row.toUpload) return { kind: 'busy', label: t('上传中...') }
  // Must precede the status check: a queued row may still have the status of awaiting upload, and
  // would be offered the upload button again.
  if (isInUploadQueue) return { kind: 'busy', label: t('文件上传中') }
  if (isWaitUploadStatus(row))
    return offersUpload ? { kind: 'button', label: t('上传文件'), action: 'upload' } : undefined
  if (isWaitMatchedStatus(row)) return { kind: 'button', label: t('确认比对'), action: 'confirmPairs' }
  // Stands before the failure check, so a folder with progress data shows its percentage even when
  // its status is failed.
  if (isFolder && hasProgress) return { kind: 'progress', percent }
  if (!isFolder && offersResult) {
    // The button may be offered before the result can be opened; it then shows, but disabled.
    const disabled = row.status !== DiffStatus.SUCCESS && !isDiffResultReadyStatus(row)
    return { kind: 'button', label: t('比对结果'), action: 'openResult', disabled }
  }
  if (isFailedStatus(row)) return { kind: 'button', label: t('错误信息'), action: 'showError' }
  if (isFolder) return undefined
  // Asked before progress, so a queued row that carries progress data still reads as queued.
  if (isQueuingStatus(row)) return { kind: 'busy', label: t('排队中...') }
  if (hasProgress) return { kind: 'progress', percent, estimate: describeEstimate(data) }
  return isComparingStatus(row) ? { kind: 'busy', label: t('比对中...') } : undefined
}

/** How long a comparison may take; nothing until the server has counted the pages, and nothing below a second. */
export function describeEstimate({ file1_page = 0, file2_page = 0, seconds_per_page = 0 }: CompareProgress) {
  const seconds = (file1_page + file2_page) * seconds_per_page
  // Written as a negation so that NaN is turned away too, which `seconds < 1` would let through.
  if (!(seconds >= 1)) return undefined
  // Both units round down: 59.9 seconds reads as 59 seconds, and 90 as 1 minute.
  return seconds < 60
    ? t('预计共 {seconds} 秒', { seconds: Math.floor(seconds) })
    : t('预计共 {minutes} 分钟', { minutes: Math.floor(seconds / 60) })
}
