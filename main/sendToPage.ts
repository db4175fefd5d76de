import type { ShellMessage } from '@bridge/types'
import type { WebContents, WebFrameMain } from 'electron'

export type SendToPage = (message: ShellMessage) => void

/** Messages for a page or frame that has gone in the meantime are dropped. */
export function sendToPage(page: WebContents | WebFrameMain): SendToPage {
  return (message) => {
    if (page.isDestroyed()) return
    if ('data' in message) page.send(message.event, message.data)
    else page.send(message.event)
  }
}
