import { ElMessageBox } from 'element-plus'
import { t } from '@/base/i18n'

export const MAX_PROJECT_NAME_LENGTH = 50

function checkName(input: string | null): true | string {
  const { length } = input?.trim() ?? ''
  if (length === 0) return t('请输入任务名称')
  return length <= MAX_PROJECT_NAME_LENGTH || t('名称长度在 1 到 50 个字符')
}

/** The new name as it was typed; nothing when the user cancels. */
export function askProjectName(current: string): Promise<string | undefined> {
  return ElMessageBox.prompt('', t('修改项目名称'), {
    inputValue: current,
    inputPlaceholder: t('请输入项目名称'),
    inputValidator: checkName,
    confirmButtonText: t('确定'),
    cancelButtonText: t('取消'),
    closeOnClickModal: false,
    closeOnPressEscape: false,
  }).then(
    ({ value }) => value,
    () => undefined,
  )
}
