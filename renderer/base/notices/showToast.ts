import { ElNotification, type NotificationHandle, type NotificationOptions } from 'element-plus'
import { nextTick } from 'vue'

/** Keeps toasts clear of the header and the window buttons, in CSS pixels. */
const TOP_OFFSET = 56

export interface ToastOptions extends Partial<NotificationOptions> {
  /** Only the user closes it, also when they leave the screen that showed it. */
  isKept?: boolean
  /** Closes it when aborted. */
  until?: AbortSignal
}

let lastDrawn: Promise<unknown> = Promise.resolve()
const closable = new Set<NotificationHandle>()

/**
 * Shows a toast below those before it, and resolves once it is drawn. Toasts take turns, because the kit cannot
 * handle one that is not drawn yet: it counts it as having no height, and closing it leaves its place taken for good.
 */
export function showToast({ isKept, until, ...options }: ToastOptions): Promise<NotificationHandle> {
  const drawn = lastDrawn.then(async () => {
    const toast = ElNotification({
      offset: TOP_OFFSET,
      ...options,
      onClose(vm) {
        closable.delete(toast)
        options.onClose?.(vm)
      },
    })
    if (!isKept) closable.add(toast)
    await nextTick()
    if (until?.aborted) toast.close()
    until?.addEventListener('abort', () => toast.close())
    return toast
  })
  // one that fails must not silence all later ones
  lastDrawn = drawn.catch(console.error)
  return drawn
}

/** Closes all toasts, and those that still wait for their turn. */
export function closeToasts(): void {
  lastDrawn = lastDrawn.then(() => {
    for (const toast of closable) toast.close()
  })
}
