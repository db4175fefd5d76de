import type { Channels, HttpOutcome } from '@bridge/channels'
import type { BridgeFormEntry, BridgeHttpRequest } from '@bridge/types'
import { app, type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from 'electron'
import { handleOpenUrl } from './handleOpenUrl'
import { checkForUpdates, downloadUpdate } from './initAutoUpdater'
import { isOwnFrame } from './isOwnFrame'
import { log } from './log'
import { openLink } from './openLink'
import { httpOutcome } from './request/httpOutcome'
import type { Shell } from './Shell'
import { type SendToPage, sendToPage } from './sendToPage'
import { initialWindowSize } from './windows'

/** Everything a page can ask of the main process. Only the client's own pages are heard. */
export function registerChannels(shell: Shell) {
  /** Where the files lie that the user has chosen, as the bridge script has told. A page could name any other. */
  const chosenFiles = new Set<string>()
  const isChosen = (entry: BridgeFormEntry) => !('path' in entry) || !entry.path || chosenFiles.has(entry.path)

  /** The way back to the frame that sent a message, or nothing when that frame is not ours. */
  function replyTo({ senderFrame }: IpcMainEvent | IpcMainInvokeEvent, channel: string): SendToPage | undefined {
    if (senderFrame && isOwnFrame(senderFrame, shell.ownOrigin)) return sendToPage(senderFrame)
    log.warn(`${channel}: refused a message from a foreign page`)
    return undefined
  }

  function on<C extends keyof Channels>(channel: C, listener: (reply: SendToPage, ...args: Channels[C]) => void) {
    ipcMain.on(channel, (event, ...args: Channels[C]) => {
      const reply = replyTo(event, channel)
      if (reply) listener(reply, ...args)
    })
  }

  on('app-ready', () => showMainWindow(shell))
  on('close', () => app.exit())
  on('minimize', () => shell.mainWindow?.minimize())
  on('maximize', () => shell.mainWindow?.maximize())
  on('unmaximize', () => shell.mainWindow?.unmaximize())
  on('set-login-window-size', () => {
    shell.mainWindow?.unmaximize()
    shell.mainWindow?.setSize(initialWindowSize.width, initialWindowSize.height, true)
  })
  on('fullscreen', (_, isFullScreen) => shell.mainWindow?.setFullScreen(isFullScreen === true))
  on('open-link', (_, address) => openLink(address))

  on('check-for-updates', () => shell.updater?.then(checkForUpdates))
  on('download-update', () => shell.updater?.then(downloadUpdate))
  on('quit-and-install', () =>
    shell.updater?.then((updater) => {
      shell.isUpdating = true
      // after which the program goes on
      updater.once('error', () => {
        shell.isUpdating = false
      })
      updater.quitAndInstall()
    }),
  )

  on('file-chosen', (_, path) => chosenFiles.add(path))
  on('cancel-http-request', (_, token) => shell.carrier.cancelRequest(token))
  on('http-stream', (reply, request) => shell.carrier.handleHttpStreamRequest(request, reply))
  ipcMain.handle('http', async (event, request: BridgeHttpRequest): Promise<HttpOutcome> => {
    const reply = replyTo(event, 'http')
    if (!reply) return { failure: 'Forbidden' }
    if (Array.isArray(request.data) && !request.data.every(isChosen)) {
      log.warn('http: refused to send a file that the user has not chosen')
      return { failure: 'Forbidden' }
    }
    return httpOutcome(shell.carrier.handleHttpRequest(request, reply))
  })
}

function showMainWindow(shell: Shell) {
  shell.loadingWindow?.destroy()
  shell.loadingWindow = undefined
  shell.mainWindow?.show()
  if (shell.appReadyTask) handleOpenUrl(shell, shell.appReadyTask.openUrl)
  shell.appReadyTask = undefined
}
