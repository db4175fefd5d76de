import { ElNotification, type NotificationHandle, type NotificationOptions } from 'element-plus'
import { nextTick } from 'vue'
import { TOP_OFFSET } from './notification'

const KINDS = ['success', 'error', 'warning'] as const
const DISPLAY_TIME_MS = 3000

let shown: NotificationHandle | undefined

/** Shows a notification in place of the last one shown by this function. */
export function webNotify(type: string, title: string, message: string, options?: Partial<NotificationOptions>): void {
  // One closed in the tick that made it never plays its exit, and keeps its place for good.
  if (shown) nextTick(shown.close)
  shown = ElNotification({
    type: KINDS.find((kind) => kind === type) ?? 'info',
    title,
    message,
    duration: DISPLAY_TIME_MS,
    offset: TOP_OFFSET,
    ...options,
  })
}
