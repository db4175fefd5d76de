import { TASK_STATUS } from '@/session/api/taskStatus'
import { Status, type StoredComparison } from '../storage/StoredComparison'

/** How far a task is, by its pairs. A pair with a remark does not apply, and so is not missing. */
export function taskStatusOf(pairs: readonly Pick<StoredComparison, 'status' | 'task'>[]): number {
  const missing = pairs.filter(({ status, task }) => status === Status.AWAIT_UPLOAD && !task?.remark)
  const hasFailure = pairs.some(({ status }) => status === Status.FAILED)

  if (missing.length === pairs.length) return TASK_STATUS.UNPROCESSED
  if (missing.length > 0) {
    return hasFailure ? TASK_STATUS.PROCESSING_WITH_EXCEPTION_AND_UNUPLOAD : TASK_STATUS.PROCESSING_WITH_UNUPLOAD
  }
  if (pairs.some(({ status }) => status === Status.QUEUED || status === Status.COMPARING)) {
    return hasFailure ? TASK_STATUS.PROCESSING_WITH_EXCEPTION : TASK_STATUS.PROCESSING
  }
  if (hasFailure) return TASK_STATUS.DONE_WITH_EXCEPTION
  return pairs.some(({ task }) => task?.remark) ? TASK_STATUS.DONE_WITH_COMMENT : TASK_STATUS.DONE
}
