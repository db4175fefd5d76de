import { groupBy, uniq } from 'lodash-es'
import { t } from '@/base/i18n'
import { UPLOAD_TYPE } from '@/session/api/codes'
import type { UploadQueueEntry } from '@/session/protocol/UploadQueueEntry'

export interface UploadFailure {
  entry: Pick<UploadQueueEntry, 'formData' | 'compareId' | 'projectId'> & {
    /** Absent for a workflow task's upload, which has no place in the queue. */
    type?: UploadQueueEntry['type']
    taskId?: number
  }
  reason: string
}

/** Names the documents of every failed upload, a line each, below what they were meant for and why they failed. */
export function describeFailures(failures: readonly UploadFailure[]): string {
  const alike = groupBy(failures, ({ entry, reason }) => `${t('文件上传失败')}${subjectOf(entry)}，${reason}`)
  return Object.entries(alike)
    .flatMap(([sentence, group]) => {
      // empty for a comparison of documents that the server has already
      const names = group.map(({ entry }) => namesOf(entry.formData)).filter(Boolean)
      return names.length > 0 ? [sentence, t('未送达（{num}）：', { num: names.length }), ...names] : sentence
    })
    .join('\n')
}

function subjectOf({ type, compareId, projectId, taskId }: UploadFailure['entry']): string {
  if (taskId !== undefined) return `${t('任务ID')}: ${taskId}`
  if (type === UPLOAD_TYPE.COMPARE) return `${t('比对ID: ')}${compareId}`
  return type === UPLOAD_TYPE.SIMILARITY ? `${t('项目ID: ')}${projectId}` : ''
}

/** A pair of documents with the same name is named once. */
function namesOf(form: FormData): string {
  return uniq([...form.values()].flatMap((value) => (value instanceof File ? value.name : []))).join(' / ')
}
