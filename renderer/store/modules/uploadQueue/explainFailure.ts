import { t } from '@/base/i18n'
import { failureMessage } from '@/session/errors/failureMessage'

/** The reason to show for a failed upload. Browsers report a file that was changed since its choice as a broken line. */
export async function explainFailure(form: FormData, failure: unknown): Promise<string> {
  const message = failureMessage(failure)
  if (message !== t('网络错误') || (await areFilesReadable(form))) return message
  return t('文档在选择后被修改、移动或删除，请重新选择')
}

/** Reading a single byte tells, however large the files are. */
async function areFilesReadable(form: FormData): Promise<boolean> {
  const reads = [...form.values()].map((value) => value instanceof File && value.slice(0, 1).arrayBuffer())
  return (await Promise.allSettled(reads)).every(({ status }) => status === 'fulfilled')
}
