import { EventEmitter } from 'node:events'
import { createNodeCarrier } from '@tests/harness/createNodeClient'
import { serveHttp } from '@tests/harness/serveHttp'
import { beforeEach, expect, test, vi } from 'vitest'
import { registerChannels } from './registerChannels'
import type { Shell } from './Shell'
import { createWindow } from './windows'

const { channels, ask } = vi.hoisted(() => ({
  channels: new Map<string, (event: object) => unknown>(),
  ask: vi.fn(),
}))
vi.mock('./log', () => ({ log: { error() {} } }))
vi.mock('electron', () => ({
  BrowserWindow: class extends EventEmitter {
    webContents = Object.assign(new EventEmitter(), { setWindowOpenHandler() {} })
    async loadURL() {}
    isVisible = () => true
  },
  dialog: { showMessageBoxSync: ask, showMessageBox: () => new Promise(() => {}) },
  ipcMain: { on: channels.set.bind(channels), handle() {} },
}))

beforeEach(() => void ask.mockReset())

/** The main window of a page that guards unsaved work. */
function openGuardedPage(updater = new EventEmitter()) {
  const shell: Shell = {
    dist: '',
    ownOrigin: 'tavrelle://.',
    servers: [],
    isTestEnv: false,
    carrier: createNodeCarrier(),
  }
  Object.assign(shell, { updater: Promise.resolve(Object.assign(updater, { quitAndInstall() {} })) })
  registerChannels(shell)
  createWindow(shell)
  return {
    shell,
    /** Whether the window closes when the system asks it to: Electron keeps it open unless the event is prevented. */
    closes() {
      const preventDefault = vi.fn()
      shell.mainWindow?.webContents.emit('will-prevent-unload', { preventDefault })
      return preventDefault.mock.calls.length > 0
    },
    restartIntoUpdate: () => channels.get('quit-and-install')?.({ senderFrame: { origin: shell.ownOrigin } }),
  }
}

test.each([
  { answer: '是', closes: true },
  { answer: '否', closes: false },
])('a window with unsaved work asks before it closes; after "$answer" it closes: $closes', ({ answer, closes }) => {
  ask.mockImplementation((_window, { buttons }) => buttons.indexOf(answer))
  expect(openGuardedPage().closes()).toBe(closes)
})

test.each([
  { end: 'is closed', ends: true, leave: ({ mainWindow }: Shell) => mainWindow?.emit('closed') },
  {
    end: 'has crashed and is loaded anew',
    ends: false,
    leave({ mainWindow }: Shell) {
      mainWindow?.webContents.emit('render-process-gone', {}, { reason: 'crashed' })
      mainWindow?.webContents.emit('did-navigate')
    },
  },
])('an upload ends with a page that $end: $ends', async ({ ends, leave }) => {
  const { shell } = openGuardedPage()
  const url = await serveHttp((_, response) => setTimeout(() => response.end(), 100))
  const data = [{ key: 'name', value: '合同' }]
  const upload = shell.carrier.handleHttpRequest({ method: 'POST', url, data, isFormData: true }, () => {})
  const outcome = upload.then(({ statusCode }) => statusCode, String)
  leave(shell)
  expect(await outcome).toBe(ends ? '请求取消' : 200)
})

test('the restart into an update is not asked about, unless it has failed', async () => {
  const updater = new EventEmitter()
  const page = openGuardedPage(updater)
  await page.restartIntoUpdate()
  expect([page.closes(), ask.mock.calls.length]).toEqual([true, 0])
  updater.emit('error', new Error('no disk space'))
  expect([page.closes(), ask.mock.calls.length]).toEqual([false, 1])
})
