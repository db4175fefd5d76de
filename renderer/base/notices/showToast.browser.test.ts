import 'element-plus/dist/index.css'
import { expect, test } from 'vitest'
import { notification } from './notification'
import { webNotify } from './webNotify'

const toasts = () => [...document.querySelectorAll('.el-notification')]

/** Each toast's message, and the room between it and the one above it or the top of the window. */
function stack() {
  const frames = toasts().map((toast) => toast.getBoundingClientRect())
  return toasts().map((toast, place) => [
    toast.querySelector('p')?.textContent,
    Math.round(frames[place].top - (frames[place - 1]?.bottom ?? 0)),
  ])
}

test('toasts of one tick stand below each other, and those closed in it leave no gap', async () => {
  notification.lastingError('closed')
  notification.close()

  notification.lastingError('first')
  webNotify('error', 'title', 'replaced', { duration: 0 })
  webNotify('error', 'title', 'second', { duration: 0 })
  notification.lastingError('third')
  await expect.poll(stack).toEqual([
    ['first', 72],
    ['second', 16],
    ['third', 16],
  ])
})
