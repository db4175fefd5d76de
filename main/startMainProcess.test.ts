import { EventEmitter } from 'node:events'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { app } from 'electron'
import { expect, onTestFinished, test, vi } from 'vitest'
import { SETTINGS_FILE } from '@/base/env'
import { startMainProcess } from './startMainProcess'

const { windows, autoUpdater, played } = await vi.hoisted(async () => {
  const { EventEmitter } = await import('node:events')
  const windows: (InstanceType<typeof EventEmitter> & { isMain: boolean; heard: string[] })[] = []
  return { windows, autoUpdater: new EventEmitter(), played: { appPath: '', isReady: false } }
})

vi.mock('./log', () => ({ initLogger() {}, log: { info() {} } }))
vi.mock('electron-updater', () => ({ default: { autoUpdater } }))
vi.mock('electron', () => ({
  app: Object.assign(new EventEmitter(), {
    isPackaged: true,
    isReady: () => played.isReady,
    getPath: () => '',
    getAppPath: () => played.appPath,
    requestSingleInstanceLock: () => true,
  }),
  BrowserWindow: class extends EventEmitter {
    isMain: boolean
    heard: string[] = []
    webContents = Object.assign(new EventEmitter(), {
      setWindowOpenHandler() {},
      isDestroyed: () => false,
      send: (event: string) => this.heard.push(event),
    })

    constructor({ show }: { show?: boolean }) {
      super()
      this.isMain = show === false
      windows.push(this)
    }

    async loadURL() {}
    show() {}
  },
  ipcMain: { on() {}, handle() {} },
  protocol: { registerSchemesAsPrivileged() {}, handle() {} },
  session: {
    defaultSession: {
      webRequest: { onBeforeRequest() {}, onBeforeSendHeaders() {} },
      setPermissionRequestHandler() {},
      setPermissionCheckHandler() {},
    },
  },
}))

test.each(['activate', 'second-instance'])(
  '"%s" gives a program without a window one, which the updater reaches',
  async (event) => {
    onTestFinished(() => {
      windows.length = 0
      for (const emitter of [app, autoUpdater]) emitter.removeAllListeners()
    })
    Object.assign(played, { appPath: temporaryFolder(), isReady: false })
    mkdirSync(join(played.appPath, 'dist_client/renderer'), { recursive: true })
    writeFileSync(join(played.appPath, 'dist_client/renderer', SETTINGS_FILE), '')
    const mainWindows = () => windows.filter(({ isMain }) => isMain)

    startMainProcess()
    app.emit(event)
    expect(windows).toEqual([])
    played.isReady = true
    app.emit('ready')
    await expect.poll(() => autoUpdater.listenerCount('update-downloaded')).toBe(1)

    mainWindows()[0].emit('closed')
    app.emit(event)
    app.emit('activate')
    autoUpdater.emit('update-downloaded')
    expect(mainWindows().map(({ heard }) => heard)).toEqual([[], ['update-client-downloaded']])
  },
)
