import { contextBridge, ipcRenderer, webUtils } from 'electron'
import { OWN_ORIGIN_ARGUMENT } from './channels'
import { createClient, type MainProcessPort } from './createClient'
import type { Client, ShellMessage } from './types'

const SHELL_EVENTS: ShellMessage['event'][] = [
  'window-maximized',
  'window-unmaximized',
  'upload-progress',
  'release-notes',
  'update-client-progress',
  'update-client-error',
  'update-client-downloaded',
  'http-stream-data',
  'http-stream-end',
  'http-stream-error',
]

/** Gives the client's own pages, in windows and in frames, their way to the main process. Other pages get nothing. */
export function installBridge() {
  if (!isOwnPage()) return
  const main: MainProcessPort = ipcRenderer
  const client = createClient(main)
  contextBridge.exposeInMainWorld('Client', client)
  forwardShellMessages()
  supplyFilePaths(main)
  openForeignLinksOutside(client)
}

/** Our page inside a foreign one is not ours: with web security off, the foreign page could reach into it. */
function isOwnPage(): boolean {
  const origins = [window.origin, ...location.ancestorOrigins]
  return origins.every((origin) => process.argv.includes(OWN_ORIGIN_ARGUMENT + origin))
}

function forwardShellMessages() {
  for (const event of SHELL_EVENTS) {
    ipcRenderer.on(event, (_, data: unknown) => {
      window.postMessage(data === undefined ? { event } : { event, data }, window.origin)
    })
  }
}

/** The main process hears of each place before the page does: it sends no other file by its path. */
function supplyFilePaths(main: MainProcessPort) {
  function pathOf(file: File) {
    const path = webUtils.getPathForFile(file)
    if (path) main.send('file-chosen', path)
    return path
  }
  contextBridge.executeInMainWorld({
    // Travels to the page as source text, so it can use nothing but its argument.
    func: (pathOf: (file: File) => string) => {
      Object.defineProperty(File.prototype, 'path', {
        configurable: true,
        get(this: File) {
          return pathOf(this)
        },
      })
    },
    args: [pathOf],
  })
}

/** A link in a document or in release notes must not take the window away: it has no address bar and no way back. */
function openForeignLinksOutside(client: Client) {
  window.addEventListener('click', (event) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement)
    if (!link?.href || event.defaultPrevented || link.hasAttribute('download')) return
    if (link.origin === window.origin) return
    event.preventDefault()
    client.openLink(link.href)
  })
}
