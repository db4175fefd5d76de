import { join } from 'node:path'
import { OWN_ORIGIN_ARGUMENT } from '@bridge/channels'
import { app, BrowserWindow, type BrowserWindowConstructorOptions, dialog, type MessageBoxOptions } from 'electron'
import { t } from '@/base/i18n'
import { log } from './log'
import { openLink } from './openLink'
import type { Shell } from './Shell'
import { SCHEME_ORIGIN } from './scheme'
import { sendToPage } from './sendToPage'

const loadingWindowSize = { width: 380, height: 260 }
/** The main window's size at creation and on the sign-in page. */
export const initialWindowSize = { width: 700, height: 360 }

export function createLoadingWindow(shell: Shell) {
  const window = openWindow(shell, { ...loadingWindowSize, backgroundColor: '#ffffff', alwaysOnTop: true })
  shell.loadingWindow = window
  window.on('closed', () => {
    shell.loadingWindow = undefined
  })
  load(window, shell.devServer ? `${shell.devServer}static/loading/` : `${SCHEME_ORIGIN}/static/loading`)
}

/** The main window. It stays hidden until its page sends "app-ready". */
export function createWindow(shell: Shell) {
  const window = openWindow(shell, {
    ...initialWindowSize,
    backgroundColor: '#fbfbfd',
    show: false,
    // the viewers load their documents straight from the service
    webPreferences: { webSecurity: false },
  })
  shell.mainWindow = window
  const send = sendToPage(window.webContents)
  window.on('maximize', () => send({ event: 'window-maximized' }))
  window.on('unmaximize', () => send({ event: 'window-unmaximized' }))
  window.on('closed', () => {
    shell.mainWindow = undefined
    endRequests()
  })

  // a page that guards its unsaved work would keep the window from closing without a word
  window.webContents.on('will-prevent-unload', (event) => {
    if (shell.isUpdating || isLeavingConfirmed(window)) event.preventDefault()
  })

  // a page that is gone cannot cancel its streams, and each would hold a connection for ever
  function endRequests() {
    shell.carrier.cancelStreams()
    shell.carrier.cancelUploads()
  }
  window.webContents.on('did-navigate', endRequests)
  window.webContents.on('render-process-gone', (_, { reason }) => {
    log.error('the page has gone:', reason)
    shell.carrier.cancelStreams()
    // whoever leaves during an upload has agreed to give it up, whoever meets a crash has not
    shell.carrier.releaseUploads()
    void askAfterCrash(window)
  })

  load(window, shell.devServer ?? `${SCHEME_ORIGIN}/index`)
}

/** A frameless window whose pages have the bridge and nothing else, and cannot open further windows. */
function openWindow(shell: Shell, options: BrowserWindowConstructorOptions): BrowserWindow {
  const window = new BrowserWindow({
    ...options,
    frame: false,
    webPreferences: {
      ...options.webPreferences,
      preload: join(shell.dist, 'bridge/index.cjs'),
      additionalArguments: [OWN_ORIGIN_ARGUMENT + shell.ownOrigin],
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      // in a sandbox this means no more than that the bridge script runs in frames too
      nodeIntegrationInSubFrames: true,
      devTools: Boolean(shell.devServer) || shell.isTestEnv,
    },
  })
  window.webContents.setWindowOpenHandler(({ url }) => {
    openLink(url)
    return { action: 'deny' }
  })
  window.webContents.on('will-navigate', (event) => {
    if (event.url.startsWith(`${shell.ownOrigin}/`) || /^https?:\/\//.test(event.url)) return
    event.preventDefault()
    openLink(event.url)
  })
  return window
}

function load(window: BrowserWindow, address: string) {
  window.loadURL(address).catch((error: unknown) => {
    if (!window.isDestroyed()) log.error('could not load', address, error)
  })
}

/** Waits for the user: whether the page may go is decided when the event's listeners have returned. */
function isLeavingConfirmed(window: BrowserWindow): boolean {
  const answer = dialog.showMessageBoxSync(window, {
    type: 'warning',
    title: t('提示'),
    message: t('未完成的上传会被取消，未保存的内容会丢失。是否继续？'),
    buttons: [t('是'), t('否')],
    defaultId: 1,
    cancelId: 1,
  })
  return answer === 0
}

async function askAfterCrash(window: BrowserWindow) {
  const question: MessageBoxOptions = {
    type: 'error',
    title: t('应用程序崩溃'),
    message: t('应用程序发生异常，是否要重新加载应用程序？'),
    buttons: [t('是'), t('否')],
    cancelId: 1,
  }
  // a window that is still hidden would hide its message box too
  const { response } = await (window.isVisible()
    ? dialog.showMessageBox(window, question)
    : dialog.showMessageBox(question))
  if (response === 0 && !window.isDestroyed()) window.reload()
  else app.quit()
}
