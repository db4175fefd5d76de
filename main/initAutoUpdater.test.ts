/*
 * Drives the real updater of electron-updater with a made-up release and records what the page
 * would be told. A subclass replaces the steps that would reach a server or an installer, so
 * comparing versions and emitting errors remain the library's work. A test that downloads checks
 * first, because the library downloads only what a check has found.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { ShellMessage } from '@bridge/types'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { AppUpdater, type UpdateInfo } from 'electron-updater'
import { expect, test, vi } from 'vitest'
import { checkForUpdates, downloadUpdate, initAutoUpdater } from './initAutoUpdater'

vi.mock('./log', () => ({ log: { info() {}, warn() {}, error() {} } }))

const RELEASE: UpdateInfo = {
  version: '2.0.0',
  files: [{ url: 'setup', sha512: '', size: 89_370_132 }],
  path: 'setup',
  sha512: '',
  releaseDate: '',
}

/** The library's own updater for an installed version 1.0.0, with the feed and the download left to the test. */
function setUp(feed: () => UpdateInfo, download = () => {}) {
  class Updater extends AppUpdater {
    constructor() {
      const folder = temporaryFolder()
      const paths = { appUpdateConfigPath: folder, userDataPath: folder, baseCachePath: folder }
      const actions = { whenReady: async () => {}, relaunch() {}, quit() {}, onQuit() {} }
      // The library skips the check in an app that isn't packaged. The version is what a release
      // is compared with: 2.0.0 is an update, 1.0.0 is none.
      super(null, { version: '1.0.0', name: 'test', isPackaged: true, ...paths, ...actions })
      this.setFeedURL('http://feed.invalid')
    }

    protected override async getUpdateInfoAndProvider() {
      // `clientPromise` is private to the library, hence Reflect.get. As the method is async, a
      // `feed` that throws becomes a rejected check.
      return { info: feed(), provider: await Reflect.get(this, 'clientPromise') }
    }

    protected async doDownloadUpdate() {
      // Comes before the events, so a download that throws reports neither progress nor
      // completion.
      download()
      this.emit('download-progress', {
        percent: 12.3456,
        total: 1_572_864,
        transferred: 512,
        bytesPerSecond: 1,
        delta: 1,
      })
      this.dispatchUpdateDownloaded({ ...RELEASE, downloadedFile: 'setup' })
      return { updateFile: 'setup' }
    }

    quitAndInstall() {}
  }
  const messages: ShellMessage[] = []
  return { updater: initAutoUpdater(new Updater(), (message) => messages.push(message)), messages }
}

test('an update is only reported until the user asks for it', async () => {
  const { updater, messages } = setUp(() => RELEASE)
  await checkForUpdates(updater)
  // `splice(0)` also empties the list, so the next expectation sees the download's messages alone.
  // The size is 89,370,132 / 1,048,576 = 85.23, without a space because the handler builds this
  // text itself, not through formatSize.
  expect(messages.splice(0)).toEqual([{ event: 'release-notes', data: { version: '2.0.0', size: '85.23MB' } }])
  await downloadUpdate(updater)
  expect(messages).toEqual([
    { event: 'update-client-progress', data: { progress: '12.35', total: '1.50 MB', transferred: '512 B' } },
    { event: 'update-client-downloaded' },
  ])
})

test('the page hears nothing when there is no update', async () => {
  const { updater, messages } = setUp(() => ({ ...RELEASE, version: '1.0.0' }))
  await checkForUpdates(updater)
  expect(messages).toEqual([])
})

test('a client without an update feed has no update', async () => {
  // Reading a file that doesn't exist yields a genuine ENOENT error whose path ends in
  // app-update.yml, the two marks that lacksFeed looks for.
  const { updater, messages } = setUp(() => JSON.parse(readFileSync(join(temporaryFolder(), 'app-update.yml'), 'utf8')))
  await checkForUpdates(updater)
  expect(messages).toEqual([])
})

test('a failed check and a failed download each reach the page once, and do not reject', async () => {
  const fail = (message: string) => () => {
    throw new Error(message)
  }
  const offline = setUp(fail('offline'))
  await checkForUpdates(offline.updater)
  expect(offline.messages).toEqual([{ event: 'update-client-error', data: { message: 'offline' } }])

  const tampered = setUp(() => RELEASE, fail('sha512 checksum mismatch'))
  await checkForUpdates(tampered.updater)
  await downloadUpdate(tampered.updater)
  // The first message is the release notes from the successful check.
  expect(tampered.messages.slice(1)).toEqual([
    { event: 'update-client-error', data: { message: 'sha512 checksum mismatch' } },
  ])
})
