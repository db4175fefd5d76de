import { ElMessageBox } from 'element-plus'
import { noop } from 'lodash-es'
import { t } from '@/base/i18n'
import { store } from '@/store/store'

export const MAX_PROJECT_NAME_LENGTH = 50

function checkName(input: string | null): true | string {
  const { length } = input?.trim() ?? ''
  if (length === 0) return t('请输入任务名称')
  return length <= MAX_PROJECT_NAME_LENGTH || t('名称长度在 1 到 50 个字符')
}

/** Asks for a project's new name. One that `save` could not store stays in the box. */
export function askProjectName(current: string, save: (name: string) => Promise<boolean>): void {
  ElMessageBox.prompt('', t('修改项目名称'), {
    inputValue: current,
    inputPlaceholder: t('请输入项目名称'),
    inputValidator: checkName,
    confirmButtonText: t('确定'),
    cancelButtonText: t('取消'),
    closeOnClickModal: false,
    closeOnPressEscape: false,
    async beforeClose(action, box, close) {
      if (action !== 'confirm') return close()
      if (box.confirmButtonLoading) return
      box.confirmButtonLoading = true
      // without a session the page is about to leave for the sign-in
      if ((await save(box.inputValue)) || !store.state.isLogin) close()
      box.confirmButtonLoading = false
    },
  }).catch(noop)
}
