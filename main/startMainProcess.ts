import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { runInThisContext } from 'node:vm'
import { app, net, protocol } from 'electron'
import { env, SETTINGS_FILE } from '@/base/env'
import { guardPageRequests } from './guardPageRequests'
import { guardPermissions } from './guardPermissions'
import { handleOpenUrl } from './handleOpenUrl'
import { initAutoUpdater } from './initAutoUpdater'
import { initLogger, log } from './log'
import { registerChannels } from './registerChannels'
import { RequestCarrier } from './request/RequestCarrier'
import type { Shell } from './Shell'
import { SCHEME, SCHEME_ORIGIN, servePage } from './scheme'
import { sendToPage } from './sendToPage'
import { createLoadingWindow, createWindow } from './windows'

export function startMainProcess() {
  initLogger(join(app.getPath('logs'), 'main.log'))

  const dist = join(app.getAppPath(), 'dist_client')
  // the pages' own settings, so that the two processes cannot disagree on the server
  runInThisContext(readFileSync(join(dist, 'renderer', SETTINGS_FILE), 'utf8'))

  // whatever this address serves gets the bridge, so an installed client does not listen to it
  const devServer = app.isPackaged ? undefined : process.env.DEV_SERVER_URL
  const shell: Shell = {
    dist,
    ownOrigin: devServer ? new URL(devServer).origin : SCHEME_ORIGIN,
    servers: [env('APP_CLIENT_SERVER'), env('APP_CLIENT_OFFICIAL_WEBSITE')].flatMap(
      (address) => URL.parse(address ?? '')?.origin ?? [],
    ),
    chatbotOrigin: URL.parse(env('APP_CHATBOT_SERVER') ?? '')?.origin,
    devServer,
    isTestEnv: env('APP_DIST_ENV') === 'Test',
    carrier: new RequestCarrier((options) => net.request(options), log),
  }

  protocol.registerSchemesAsPrivileged([
    { scheme: SCHEME, privileges: { secure: true, standard: true, supportFetchAPI: true } },
  ])
  registerChannels(shell)
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit()
  })
  app.on('activate', () => (shell.mainWindow ? shell.mainWindow.show() : openWindows(shell)))
  app.on('ready', () => onShellReady(shell))

  if (!app.requestSingleInstanceLock()) {
    app.exit()
    return
  }
  app.on('second-instance', () => {
    if (!shell.mainWindow) return openWindows(shell)
    if (shell.mainWindow.isMinimized()) shell.mainWindow.restore()
    shell.mainWindow.focus()
  })
  app.on('open-url', (_, address) => handleOpenUrl(shell, address))
  if (shell.devServer) quitWithDevelopmentRun()
}

export function onShellReady(shell: Shell) {
  if (!shell.devServer) protocol.handle(SCHEME, ({ url }) => servePage(join(shell.dist, 'renderer'), url))
  guardPageRequests(shell)
  guardPermissions(shell)
  openWindows(shell)
  // loaded on the side: it is large, and a client that runs from its sources has nothing to update
  if (app.isPackaged) shell.updater = loadUpdater(shell)
}

/** Opens the windows at the start, and on macOS, where the program outlives them, when the user asks for it again. */
function openWindows(shell: Shell) {
  if (!app.isReady() || shell.mainWindow) return
  if (!shell.loadingWindow) createLoadingWindow(shell)
  createWindow(shell)
}

/** There is one updater for the program's life. It reports to whichever window is the main one by then. */
async function loadUpdater(shell: Shell) {
  const library = await import('electron-updater')
  return initAutoUpdater(library.default.autoUpdater, (message) => {
    if (shell.mainWindow) sendToPage(shell.mainWindow.webContents)(message)
  })
}

function quitWithDevelopmentRun() {
  if (process.platform !== 'win32') {
    process.on('SIGTERM', () => app.quit())
    return
  }
  app.setAppUserModelId(app.getName())
  process.on('message', (message) => {
    if (message === 'graceful-exit') app.quit()
  })
}
