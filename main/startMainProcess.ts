import { join } from 'node:path'
import { app, net, protocol } from 'electron'
import { handleOpenUrl } from './handleOpenUrl'
import { initLogger, log } from './log'
import { registerChannels } from './registerChannels'
import { RequestCarrier } from './request/RequestCarrier'
import type { Shell } from './Shell'
import { SCHEME, SCHEME_ORIGIN, servePage } from './scheme'
import { createLoadingWindow, createWindow } from './windows'

export function startMainProcess() {
  initLogger(join(app.getPath('logs'), 'main.log'))

  // whatever this address serves gets the bridge, so an installed client does not listen to it
  const devServer = app.isPackaged ? undefined : process.env.DEV_SERVER_URL
  const shell: Shell = {
    dist: join(app.getAppPath(), 'dist_client'),
    ownOrigin: devServer ? new URL(devServer).origin : SCHEME_ORIGIN,
    devServer,
    isTestEnv: globalThis.BUILD_SETTINGS?.APP_DIST_ENV === 'Test',
    carrier: new RequestCarrier((options) => net.request(options), log),
  }

  protocol.registerSchemesAsPrivileged([
    { scheme: SCHEME, privileges: { secure: true, standard: true, supportFetchAPI: true } },
  ])
  registerChannels(shell)
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit()
  })
  app.on('activate', () => shell.mainWindow?.show())
  app.on('ready', () => onShellReady(shell))

  if (!app.requestSingleInstanceLock()) {
    app.exit()
    return
  }
  app.on('second-instance', () => {
    if (shell.mainWindow?.isMinimized()) shell.mainWindow.restore()
    shell.mainWindow?.focus()
  })
  app.on('open-url', (_, address) => handleOpenUrl(shell, address))
  if (shell.devServer) quitWithDevelopmentRun()
}

export function onShellReady(shell: Shell) {
  if (!shell.devServer) protocol.handle(SCHEME, ({ url }) => servePage(join(shell.dist, 'renderer'), url))
  createLoadingWindow(shell)
  createWindow(shell)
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
