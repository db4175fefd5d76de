import { ElNotification } from 'element-plus'
import { t } from './i18n'

/** Keeps toasts clear of the header and the window buttons, in CSS pixels. */
export const TOP_OFFSET = 56

function toast(type: 'success' | 'error' | 'warning', title: string) {
  return (message: string | undefined): void => {
    ElNotification({ type, title: t(title), message, offset: TOP_OFFSET })
  }
}

/** The toasts of every screen. Messages are shown as plain text. */
export const notification = {
  success: toast('success', '成功'),
  error: toast('error', '错误'),
  warning: toast('warning', '提示'),
  /** Closes every toast. */
  close: (): void => ElNotification.closeAll(),
}
