import { t } from '../i18n'
import { closeToasts, showToast, type ToastOptions } from './showToast'

type ToastType = 'success' | 'error' | 'warning' | 'info'

function toast(type: ToastType, title: string, options?: ToastOptions) {
  return (message: string | undefined, more?: ToastOptions): void => {
    showToast({ type, title: t(title), message, ...options, ...more })
  }
}

/** The toasts of every screen. Messages are shown as plain text. */
export const notification = {
  success: toast('success', '成功'),
  error: toast('error', '错误'),
  /** Stays until the user closes it. */
  lastingError: toast('error', '错误', { duration: 0 }),
  warning: toast('warning', '提示'),
  close: closeToasts,
}

const WIDGET_TITLES = { success: '成功', error: '失败', warning: '提示', info: '提示' }

interface WidgetNotice {
  type: ToastType
  message: string
  /** It stays until this is aborted or the user closes it. */
  until?: AbortSignal
}

/** One that stays must leave the user's menu free, through which they get to what it speaks of. */
const LASTING = { duration: 0, isKept: true, position: 'bottom-left' } as const

/** Shows the notice of one of the maker's widgets. */
export function commonPluginNotify({ type, message, until }: WidgetNotice): void {
  toast(type, WIDGET_TITLES[type])(message, until && { ...LASTING, until })
}
