import type { NotificationHandle, NotificationOptions } from 'element-plus'
import { showToast } from './showToast'

const KINDS = ['success', 'error', 'warning'] as const
const DISPLAY_TIME_MS = 3000

let shown: Promise<NotificationHandle> | undefined

/** Shows a notification in place of the last one shown by this function. */
export function webNotify(type: string, title: string, message: string, options?: Partial<NotificationOptions>): void {
  shown?.then((toast) => toast.close())
  shown = showToast({
    type: KINDS.find((kind) => kind === type) ?? 'info',
    title,
    message,
    duration: DISPLAY_TIME_MS,
    ...options,
  })
}
