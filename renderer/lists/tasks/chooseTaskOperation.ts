import { isEmpty } from 'lodash-es'
import { isFailedStatus, isFinishedStatus, isQueuingStatus, isWaitUploadStatus } from '@/session/api/comparePredicates'
import { isComparingStatus } from '@/session/api/compareStatus'
import { DiffStatus } from '@/session/api/DiffStatus'
import { DiffStatusText } from '@/session/api/DiffStatusText'
import type { TaskCompare } from '@/session/api/tasks'
import { describeEstimate, type MainOperation } from '../operations/chooseMainOperation'

type State = Pick<TaskCompare, 'status' | 'progress_data'>

/** The control that says how a task's comparison stands. */
export function chooseStatusControl(record: State): MainOperation {
  const label = record.status === DiffStatus.WITH_COMMENT ? '-' : (DiffStatusText[record.status] ?? '')
  if (isFailedStatus(record)) return { kind: 'status', label, isFailure: true }
  if (isQueuingStatus(record) || isWaitUploadStatus(record) || isComparingStatus(record)) return { kind: 'busy', label }
  return { kind: 'button', label, action: 'openResult', disabled: !isFinishedStatus(record) }
}

/** The bar beside it, once the server reports on its work. */
export function chooseProgress(record: State): MainOperation | undefined {
  const data = record.progress_data
  if (!isComparingStatus(record) || !data || isEmpty(data)) return undefined
  return { kind: 'progress', percent: Math.floor(data.progress ?? 0), estimate: describeEstimate(data) }
}
