import { ElMessageBox } from 'element-plus'
import { t } from '@/base/i18n'
import { isEdition } from '@/session/edition'

/** Shows in a box why a comparison failed. One edition keeps the server's reason from its users. */
export function showCompareError(reason?: string | null): void {
  const message = (!isEdition('NORU') && reason) || t('未知错误')
  // closing the box by its cross rejects
  ElMessageBox.alert(message, t('错误信息'), { confirmButtonText: t('确认') }).catch(() => {})
}
