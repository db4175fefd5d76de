import { t } from '@/base/i18n'
import { UPLOAD_TYPE, UPLOADING_FILES_NUM } from '@/session/api/codes'
import { startDiff, uploadZip } from '@/session/api/compares'
import { otmUpload } from '@/session/api/oneToMany'
import { uploadSimilarityFiles } from '@/session/api/similarity'
import { failureMessage } from '@/session/errors/failureMessage'
import type { UploadQueueEntry } from '@/session/protocol/UploadQueueEntry'
import { isCancel } from '@/session/request/cancellation'
import type { CallerOptions } from '@/session/request/types'

type ProgressListener = (entry: UploadQueueEntry, percent: number) => void

/**
 * Sends every entry, a few at a time; entries appended meanwhile join the run.
 * A failure does not stop the others: the run then rejects, at its end, with the message of the last one.
 */
export async function runUploadQueue(queue: readonly UploadQueueEntry[], onProgress: ProgressListener): Promise<void> {
  const running = new Set<Promise<void>>()
  let next = 0
  let lastFailure: string | undefined

  const start = (entry: UploadQueueEntry) => {
    const settled: Promise<void> = upload(entry, onProgress)
      .catch((error) => {
        if (!isCancel(error)) lastFailure = describeFailure(entry, error)
      })
      .finally(() => running.delete(settled))
    running.add(settled)
  }

  while (next < queue.length || running.size > 0) {
    while (next < queue.length && running.size < UPLOADING_FILES_NUM) start(queue[next++])
    await Promise.race(running)
  }
  if (lastFailure !== undefined) throw new Error(lastFailure)
}

async function upload(entry: UploadQueueEntry, onProgress: ProgressListener): Promise<void> {
  if (entry.sources.token.aborted) return
  await send(entry, {
    cancelToken: entry.sources.token,
    isQueued: true,
    onUploadProgress: ({ loaded, total }) => {
      if (total) onProgress(entry, Math.round((loaded / total) * 100))
    },
  })
  // On the desktop progress is sampled: a quick upload reports none, and would count as pending until the run ends.
  onProgress(entry, 100)
}

function send({ type, formData }: UploadQueueEntry, options: CallerOptions): Promise<unknown> {
  switch (type) {
    case UPLOAD_TYPE.COMPARE:
      return startDiff(formData, options)
    case UPLOAD_TYPE.COMPARE_ZIP:
      return uploadZip(formData, options)
    case UPLOAD_TYPE.SIMILARITY:
      return uploadSimilarityFiles(formData, options)
    case UPLOAD_TYPE.OTM_UPLOAD:
      return otmUpload(formData, options)
  }
}

function describeFailure({ type, compareId, projectId }: UploadQueueEntry, error: unknown): string {
  let subject = ''
  if (type === UPLOAD_TYPE.COMPARE) subject = `${t('比对ID: ')}${compareId}`
  if (type === UPLOAD_TYPE.SIMILARITY) subject = `${t('项目ID: ')}${projectId}`
  return `${t('文件上传失败')}${subject}，${failureMessage(error)}`
}
