import { t } from '@/base/i18n'
import { failureMessage } from '@/session/errors/failureMessage'
import { seeThrough } from '@/session/errors/seeThrough'
import { nameUndelivered } from '@/store/modules/uploadQueue/describeFailures'
import { store } from '@/store/store'

export interface UploadStart<Uploads> {
  /** The names of the documents, upload by upload, for the message if they do not go out. */
  documents: readonly (readonly string[])[]
  /**
   * Makes the comparison, and gives what is to be uploaded into it, or nothing when the user has thought better of it.
   * Asks `session`, which ends with the user's, before each step but the first: whoever signs in next must neither be
   * asked nor send anything.
   */
  prepare(session: AbortSignal): Promise<Uploads | undefined>
}

interface StartOptions<Uploads> {
  queue(uploads: Uploads): void
  /** Whether the user still sees the form. */
  canRetry(): boolean
}

/**
 * Sees the start of an upload through until `queue` has it, whether or not its user waits for that. If it fails after
 * they have left, they alone are told, wherever they are. True when the uploads are queued.
 */
export async function seeStartThrough<Uploads>(
  { documents, prepare }: UploadStart<Uploads>,
  { queue, canRetry }: StartOptions<Uploads>,
): Promise<boolean> {
  const session = new AbortController()
  const unwatch = store.watch(
    ({ isLogin }) => isLogin,
    () => session.abort(new Error(t('会话已过期，请重新登录'))),
    { flush: 'sync' },
  )
  let isQueued = false
  async function start() {
    const uploads = await prepare(session.signal)
    session.signal.throwIfAborted()
    if (uploads === undefined) return
    queue(uploads)
    isQueued = true
  }
  await seeThrough(start(), {
    canRetry,
    describe: (failure) => nameUndelivered(`${t('文件上传失败')}，${failureMessage(failure)}`, documents),
  })
  unwatch()
  return isQueued
}
