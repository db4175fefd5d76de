import { t } from '@/base/i18n'
import { askToConfirm } from '@/base/notices/askToConfirm'
import { notification } from '@/base/notices/notification'
import { writeToClipboard } from '@/base/writeToClipboard'

/** Copies a text that had to be fetched. By then the click may be too old to allow a write; the dialog brings a new one. */
export async function copyText(text: string): Promise<void> {
  while (!(await writeToClipboard(text))) {
    if (!(await askToConfirm(t('复制失败，请再次点击复制按钮'), t('提示'), t('复制')))) return
  }
  notification.success(t('复制成功'))
}
