/*
 * Names the codes of a workflow task and derives from them what a page shows and permits. Two sets
 * of codes meet here, `DiffStatus` for a single comparison and `TASK_STATUS` for the task, so a
 * number must go to the function that expects its set. The functions keep no state and accept a
 * missing code.
 */
import { t } from '@/base/i18n'
import type { TextTable } from './codes'
import { DiffStatus } from './DiffStatus'

/** A workflow task has two statuses, its own and its control status. Both take these codes. */
export const TASK_STATUS = {
  UNPROCESSED: 1,
  PROCESSING: 2,
  ABANDON: 3,
  DONE: 4,
  DONE_WITH_COMMENT: 5,
  FREEZE: 6,
  ALL_FINISHED: 7,
  PROCESSING_WITH_EXCEPTION_AND_UNUPLOAD: 8,
  ALL_EXCEPTION: 9,
  UNFREEZE: 10,
  DONE_WITH_EXCEPTION: 11,
  PROCESSING_WITH_EXCEPTION: 12,
  PROCESSING_WITH_UNUPLOAD: 13,
  FILES_PREPARING: 14,
  FILES_PREPARE_FAIL: 15,
  TO_BE_PAIRED: 16,
} as const

/**
 * `t` runs for each entry when this module loads, not when a text is looked up.
 */
export const TASK_STATUS_TEXT: TextTable = {
  [TASK_STATUS.UNPROCESSED]: t('未处理'),
  [TASK_STATUS.PROCESSING]: t('处理中'),
  [TASK_STATUS.ABANDON]: t('放弃'),
  [TASK_STATUS.DONE]: t('已完成'),
  [TASK_STATUS.DONE_WITH_COMMENT]: t('已完成-有备注'),
  [TASK_STATUS.FREEZE]: t('冻结'),
  [TASK_STATUS.ALL_FINISHED]: t('完结'),
  [TASK_STATUS.PROCESSING_WITH_EXCEPTION_AND_UNUPLOAD]: t('处理中-有异常-有未上传'),
  [TASK_STATUS.ALL_EXCEPTION]: t('任务异常'),
  [TASK_STATUS.UNFREEZE]: t('解冻'),
  [TASK_STATUS.DONE_WITH_EXCEPTION]: t('已完成-有异常'),
  [TASK_STATUS.PROCESSING_WITH_EXCEPTION]: t('处理中-有异常'),
  [TASK_STATUS.PROCESSING_WITH_UNUPLOAD]: t('处理中-有未上传'),
  [TASK_STATUS.FILES_PREPARING]: t('文件准备中'),
  [TASK_STATUS.FILES_PREPARE_FAIL]: t('文件准备失败'),
  [TASK_STATUS.TO_BE_PAIRED]: t('待配对'),
}

/** A user's right on a task. */
export const TASK_PERMISSION = { EDITING: 1, VIEWING: 2 } as const

export function isTaskDiffBtnTextType({ status }: { status?: number }): boolean {
  return status === DiffStatus.FAIL || status === DiffStatus.WITH_COMMENT
}

/** `status` is that of one of the task's comparisons. */
export function isCanTaskReCompare(status?: number): boolean {
  return status === DiffStatus.SUCCESS || status === DiffStatus.FAIL || status === DiffStatus.DONE_WITH_COMMENT
}

/**
 * A missing control status differs from both end states, so it gives true here and false in
 * `disabledCreateTask`.
 */
export function isTaskNeedFresh(controlStatus?: number): boolean {
  return controlStatus !== TASK_STATUS.ALL_FINISHED && controlStatus !== TASK_STATUS.ABANDON
}

export function disabledCreateTask(controlStatus?: number): boolean {
  return !isTaskNeedFresh(controlStatus) || controlStatus === TASK_STATUS.FREEZE
}

/** The task's status, and its control status when somebody has set one. */
export function getTaskTextByStatus(task: { taskStatus?: number | null; controlStatus?: number | null }): string {
  const { taskStatus, controlStatus } = task
  // Without a task status the text stays empty, even when a control status is set.
  if (!taskStatus) return ''
  const control = controlStatus && controlStatus !== TASK_STATUS.UNPROCESSED && TASK_STATUS_TEXT[controlStatus]
  // With the untranslated texts, task 2 and control 6 give "处理中-冻结", while control 1 leaves just
  // "处理中". A code that the table lacks yields undefined, which the filter drops before the join.
  return [TASK_STATUS_TEXT[taskStatus], control].filter(Boolean).join('-')
}
