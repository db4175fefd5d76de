import { t } from '../i18n'
import { writeToClipboard } from '../writeToClipboard'
import { notification } from './notification'

/** Puts a text on the clipboard and tells the user whether it is there. */
export async function copyAndTell(text: string, success = t('复制成功')): Promise<void> {
  if (await writeToClipboard(text)) notification.success(success)
  else notification.error(t('复制失败'))
}
