import { t } from '@/base/i18n'
import { DiffStatus } from '@/session/api/DiffStatus'
import { toTimestampNumber } from '@/session/api/toTimestampNumber'
import type { Id } from '@/session/request/types'
import type { CompareRecord, CompareTimeTable } from '../protocol/CompareRecord'
import type { UploadQueueEntry } from '../protocol/UploadQueueEntry'

const COMPARING_STATUSES: readonly unknown[] = [
  DiffStatus.COMPARING,
  DiffStatus.WAIT_QUENVAR1,
  DiffStatus.WAIT_QUENVAR2,
  DiffStatus.WAIT_QUENVAR1_2,
  DiffStatus.WAIT_DOC2PDF1,
  DiffStatus.WAIT_DOC2PDF2,
  DiffStatus.WAIT_DOC2PDF1_2,
  DiffStatus.WITH_COMMENT,
  DiffStatus.READY,
]

/** Whether the server is at work on the comparison. One that is merely queued does not count. */
export function isComparingStatus({ status }: { status?: number }): boolean {
  return COMPARING_STATUSES.includes(status)
}

/** An upload shows on its folder's row while it runs, and on the row it was queued for until the queue drops it. */
export function isSameUploadingCompare(entry: Partial<UploadQueueEntry>, compareId: Id): boolean {
  const isThisComparison = (id: unknown) => id != null && Number(id) === Number(compareId)
  if (isThisComparison(entry.compareId)) return true
  return entry.progress !== 100 && ['parent', 'cmp_id'].some((key) => isThisComparison(entry.formData?.get(key)))
}

/** Makes the row stand for its pending upload, if it has one. Changes the row in place and returns it. */
export function setUploadingCompareInfo<Row extends Pick<CompareRecord, 'id'>>(
  row: Row,
  queue: readonly UploadQueueEntry[],
): Row {
  const entry = queue.find((queued) => isSameUploadingCompare(queued, row.id))
  if (!entry) return row
  const { sources, progress, name1, name2, config } = entry
  // what goes into a folder are two of its documents, whose names are not its own
  const names = entry.formData.has('parent') ? {} : { name1, name2 }
  return Object.assign(row, { toUpload: true, sources, progress, ...names, config })
}

/** Whole seconds of parsing and comparing, at least 1; nothing when the row carries no usable times. */
export function getAnalysisDurationSeconds(row: Partial<CompareRecord> = {}): number | undefined {
  const seconds = secondsOfStages(row.time_table ?? {}) ?? span([row.parse_utc], [row.finished_utc])
  return seconds === undefined ? undefined : Math.max(1, seconds)
}

/** The two documents are parsed side by side. The wait between parsing and comparing does not count. */
function secondsOfStages(times: CompareTimeTable): number | undefined {
  const comparing = span([times.process_start_time], [times.process_finished_time])
  const parsing = span(
    [times.parse1_start_time, times.parse2_start_time],
    [times.parse1_end_time, times.parse2_end_time],
  )
  return comparing === undefined || parsing === undefined ? undefined : comparing + parsing
}

/** From the earliest start to the latest end, each rounded down to a whole second. */
function span(starts: unknown[], ends: unknown[]): number | undefined {
  const [from, to] = [starts, ends].map((stamps) => stamps.map(toTimestampNumber).filter((time) => time !== null))
  if (!from.length || !to.length) return undefined
  return Math.floor(Math.max(...to)) - Math.floor(Math.min(...from))
}

/** A duration as the lists write it, never less than one second. */
export function formateSecond(total: number): string {
  const days = Math.floor(total / 86_400)
  const hours = Math.floor((total % 86_400) / 3600)
  const minutes = Math.floor((total % 3600) / 60)
  const seconds = Math.floor(total % 60)

  const minutesAndSeconds = `${minutes}${t('分')}${seconds}${t('秒')}`
  if (days > 0) return `${days}${t('天')}${hours}${t('小时')}${minutesAndSeconds}`
  if (hours > 0) return `${hours}${t('小时')}${minutesAndSeconds}`
  if (minutes > 0) return seconds > 0 ? minutesAndSeconds : `${minutes}${t('分钟')}`
  return `${seconds > 0 ? seconds : 1}${t('秒')}`
}
