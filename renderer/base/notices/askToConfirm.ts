import { ElMessageBox } from 'element-plus'
import type { VNode } from 'vue'
import { t } from '../i18n'

/** Asks in a warning box. Cancelling and closing the box both mean no; a click beside it is no answer. */
export function askToConfirm(
  question: string | VNode,
  title: string,
  confirmButtonText = t('确定'),
  cancelButtonText = t('取消'),
): Promise<boolean> {
  return ElMessageBox.confirm(question, title, {
    type: 'warning',
    confirmButtonText,
    cancelButtonText,
    closeOnClickModal: false,
  }).then(
    () => true,
    () => false,
  )
}
