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
    .map(([sentence, group]) =>
      nameUndelivered(
        sentence,
        group.map(({ entry }) => namesOf(entry.formData)),
      ),
    )
    .join('\n')
}

/** The sentence with the documents of each upload below it, a line each. */
export function nameUndelivered(sentence: string, documents: readonly (readonly string[])[]): string {
  // A pair with the same name is named once. One of documents that the server has already may have none.
  const lines = documents.map((names) => uniq(names).join(' / ')).filter(Boolean)
  return lines.length > 0 ? [sentence, t('未送达（{num}）：', { num: lines.length }), ...lines].join('\n') : sentence
}

function subjectOf({ type, compareId, projectId, taskId }: UploadFailure['entry']): string {
  if (taskId !== undefined) return `${t('任务ID')}: ${taskId}`
  if (type === UPLOAD_TYPE.COMPARE) return `${t('比对ID: ')}${compareId}`
  return type === UPLOAD_TYPE.SIMILARITY ? `${t('项目ID: ')}${projectId}` : ''
}

function namesOf(form: FormData): string[] {
  return [...form.values()].flatMap((value) => (value instanceof File ? value.name : []))
}
