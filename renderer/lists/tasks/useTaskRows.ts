import { computed, onScopeDispose, type Ref, shallowReactive } from 'vue'
import { EventBus } from '@/base/EventBus'
import { t } from '@/base/i18n'
import { useLifetime } from '@/base/timing/useLifetime'
import { randomUuid } from '@/base/values/randomUuid'
import { cancelCompare, commentCompare, compare, reCompare, type TaskCompare } from '@/session/api/tasks'
import { reportOutcome } from '@/session/errors/reportOutcome'
import { seeThrough } from '@/session/errors/seeThrough'
import type { UploadProgress } from '@/session/request/types'
import { sessionState } from '@/session/sessionLinks'
import { describeFailures } from '@/store/modules/uploadQueue/describeFailures'
import { explainFailure } from '@/store/modules/uploadQueue/explainFailure'
import { acceptFiles } from '@/upload/acceptFiles'
import type { DocumentNumber, PendingUpload, TaskRow } from './TaskRow'

function toForm(taskId: number, { record }: TaskRow, file1: File | undefined, file2: File): FormData {
  const form = new FormData()
  if (record && !record.manual) form.append('compare_id', String(record.id))
  else form.append('task_id', String(taskId))
  form.append('manual', String(Boolean(file1)))
  if (file1) form.append('file1', file1)
  form.append('file2', file2)
  return form
}

/** Whether the server can compare the row once it has these documents. */
const isComplete = ({ record }: TaskRow, { upload_file1, upload_file2 }: Partial<PendingUpload>) =>
  Boolean(upload_file2 && (upload_file1 || record?.name1))

/** The rows of a task's table, and the changes that a user can make to them. */
export function useTaskRows(
  taskId: number,
  records: Readonly<Ref<readonly TaskCompare[]>>,
  reload: () => Promise<void>,
) {
  const placeholders = shallowReactive(new Set<TaskRow['id']>())
  // Beside the records, which every refresh replaces.
  const uploads = shallowReactive(new Map<TaskRow['id'], PendingUpload>())
  const lifetime = useLifetime()

  const rows = computed<TaskRow[]>(() => [
    ...records.value.map((record) => ({ id: record.id, record, upload: uploads.get(record.id) })),
    ...[...placeholders].map((id) => ({ id, upload: uploads.get(id) })),
  ])

  /** True when the server has taken the change. */
  async function send(change: Promise<unknown>, success: string): Promise<boolean> {
    const isTaken = await reportOutcome(change, success)
    if (isTaken) await reload()
    return isTaken
  }

  async function chooseFile(row: TaskRow, document: DocumentNumber, chosen: File) {
    const [file] = await acceptFiles([chosen], [])
    if (!file) return
    await startUpload(row, { ...uploads.get(row.id), [`upload_file${document}`]: file })
  }

  /** Sends the chosen documents once none is missing. */
  async function startUpload(row: TaskRow, { upload_file1, upload_file2 }: Partial<PendingUpload>) {
    const upload: PendingUpload = { upload_file1, upload_file2, progress: 0 }
    uploads.set(row.id, upload)
    if (!upload_file2 || !isComplete(row, upload)) return

    function onUploadProgress({ loaded, total }: UploadProgress) {
      if (total) uploads.set(row.id, { ...upload, progress: Math.round((loaded / total) * 100) })
    }
    const formData = toForm(taskId, row, upload_file1, upload_file2)
    const isDelivered = await seeThrough(compare(formData, { onUploadProgress }), {
      success: t('发起比对任务成功'),
      canRetry: () => !lifetime.aborted,
      describe: async (failure) =>
        describeFailures([{ entry: { formData, taskId }, reason: await explainFailure(formData, failure) }]),
    })
    if (isDelivered) {
      await reload()
      forget(row)
    } else if (uploads.has(row.id)) uploads.set(row.id, { ...upload, hasFailed: true })
  }

  function forget({ id }: TaskRow) {
    uploads.delete(id)
    placeholders.delete(id)
  }

  function remove(row: TaskRow) {
    forget(row)
    if (row.record) send(cancelCompare(row.record.id), t('删除比对任务成功'))
  }

  const userId = sessionState().userInfo.id
  onScopeDispose(() => {
    const incomplete = rows.value.filter((row) => row.upload && !isComplete(row, row.upload))
    if (incomplete.length === 0) return
    const failures = incomplete.map(({ upload }) => {
      const formData = new FormData()
      for (const file of [upload?.upload_file1, upload?.upload_file2]) if (file) formData.append('file', file)
      return { entry: { formData, taskId }, reason: t('另一份文档未选择') }
    })
    EventBus.emit('late-failure', { message: describeFailures(failures), userId })
  })

  return {
    rows,
    chooseFile,
    retry: (row: TaskRow) => startUpload(row, row.upload ?? {}),
    remove,
    addPlaceholder: () => placeholders.add(randomUuid()),
    restart: (id: number) => send(reCompare(id), t('重新发起比对任务成功')),
    async comment(id: number, text: string) {
      await commentCompare(id, text)
      reload()
    },
  }
}
