import { ElMessageBox } from 'element-plus'
import type { VNode } from 'vue'
import { t } from '../i18n'

/**
 * Asks in a warning box. Cancelling and closing the box both mean no, and so does going to another address, as by the
 * browser's "back"; a click beside it is no answer.
 */
export function askToConfirm(
  question: string | VNode,
  title: string,
  confirmButtonText = t('确定'),
  cancelButtonText = t('取消'),
): Promise<boolean> {
  const answered = new AbortController()
  // the box closes then, too, but never settles
  const left = new Promise<never>((_, reject) =>
    window.addEventListener('hashchange', reject, { signal: answered.signal }),
  )
  const answer = ElMessageBox.confirm(question, title, {
    type: 'warning',
    confirmButtonText,
    cancelButtonText,
    closeOnClickModal: false,
  })
  return Promise.race([answer, left])
    .then(
      () => true,
      () => false,
    )
    .finally(() => answered.abort())
}
