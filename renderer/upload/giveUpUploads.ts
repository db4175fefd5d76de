import { t } from '@/base/i18n'
import { store } from '@/store/store'

/** Asks whoever wants to sign out whether to cancel what is still being uploaded, and does so. False when they stay. */
export async function giveUpUploads(): Promise<boolean> {
  if (store.state.uploadFilesModule.needUploadFiles.length === 0) return true
  // loaded now, since the sign-in page carries this file
  const { askToConfirm } = await import('@/base/notices/askToConfirm')
  const question = t('还有文档正在上传，退出将取消上传。是否继续？')
  if (!(await askToConfirm(question, t('提示'), t('退出')))) return false
  store.dispatch('uploadFilesModule/cancelUploads')
  return true
}
