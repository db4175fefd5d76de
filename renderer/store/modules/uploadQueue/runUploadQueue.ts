import { UPLOAD_TYPE, UPLOADING_FILES_NUM } from '@/session/api/codes'
import { startDiff, uploadZip } from '@/session/api/compares'
import { otmUpload } from '@/session/api/oneToMany'
import { uploadSimilarityFiles } from '@/session/api/similarity'
import type { UploadQueueEntry } from '@/session/protocol/UploadQueueEntry'
import { CANCEL_REASON, isCancel } from '@/session/request/cancellation'
import type { CallerOptions } from '@/session/request/types'
import { describeFailures, type UploadFailure } from './describeFailures'
import { explainFailure } from './explainFailure'

interface RunOptions {
  onProgress(entry: UploadQueueEntry, percent: number): void
  /** Asked before each upload. Rejects when somebody else is signed in by now. */
  checkUser?(): Promise<void>
}

/**
 * Sends every entry, a few at a time; entries appended meanwhile join the run.
 * A failure does not stop the others: the run then rejects, at its end, with a message that names what did not arrive.
 */
export async function runUploadQueue(queue: readonly UploadQueueEntry[], options: RunOptions): Promise<void> {
  const running = new Set<Promise<void>>()
  const failures: UploadFailure[] = []
  let next = 0

  const start = (entry: UploadQueueEntry) => {
    const settled: Promise<void> = upload(entry, options)
      .catch(async (error) => {
        const { aborted, reason } = entry.sources.token
        // the request itself may tell of its cancellation in other words
        const cause = aborted ? reason : error
        if (isCancel(cause) && cause.message === CANCEL_REASON) return
        failures.push({ entry, reason: await explainFailure(entry.formData, cause) })
      })
      .finally(() => running.delete(settled))
    running.add(settled)
  }

  while (next < queue.length || running.size > 0) {
    while (next < queue.length && running.size < UPLOADING_FILES_NUM) start(queue[next++])
    await Promise.race(running)
  }
  if (failures.length > 0) throw new Error(describeFailures(failures))
}

async function upload(entry: UploadQueueEntry, { onProgress, checkUser }: RunOptions): Promise<void> {
  const { token } = entry.sources
  token.throwIfAborted()
  if (checkUser) await checkUser()
  token.throwIfAborted()
  await send(entry, {
    cancelToken: token,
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
