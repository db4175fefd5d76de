import type { AppUpdater } from 'electron-updater'
import { formatSize, formatSpeed, MB } from './formatSize'
import { log } from './log'
import type { SendToPage } from './sendToPage'

/**
 * Makes the updater report to the page. It downloads only when the user asks, and its checks of an update's hash and
 * signature stay as they come: on.
 */
export function initAutoUpdater(updater: AppUpdater, send: SendToPage): AppUpdater {
  updater.logger = log
  log.info('start check version')
  updater.autoDownload = false
  updater.disableWebInstaller = false

  updater.on('update-available', (info) => {
    log.info('update-available', info)
    const size = `${((info.files[0]?.size ?? 0) / MB).toFixed(2)}MB`
    send({ event: 'release-notes', data: { version: info.version, size } })
  })
  updater.on('checking-for-update', () => log.info('checking-for-update'))
  updater.on('download-progress', (download) => {
    const progress = download.percent.toFixed(2)
    const total = formatSize(download.total)
    const transferred = formatSize(download.transferred)
    const speed = formatSpeed(download.bytesPerSecond)
    log.info(`正在下载更新...\n进度: ${progress}%\n速度: ${speed}\n已下载: ${transferred}/${total}`)
    send({ event: 'update-client-progress', data: { progress, total, transferred } })
  })
  updater.on('update-downloaded', () => send({ event: 'update-client-downloaded' }))
  updater.on('error', (error) => {
    if (lacksFeed(error)) return log.info('no update: this client was packaged without an update feed')
    send({ event: 'update-client-error', data: { message: error.message } })
    log.error(error)
  })

  log.info('init autoUpdater')
  return updater
}

/** The feed's address stands in a file that only a packager which was given one writes. */
function lacksFeed(error: NodeJS.ErrnoException): boolean {
  return error.code === 'ENOENT' && Boolean(error.path?.endsWith('app-update.yml'))
}

// The page hears of a failure in these two through the updater's "error" event.

export async function checkForUpdates(updater: AppUpdater) {
  log.info('checkForUpdates')
  await updater.checkForUpdates().catch((error: unknown) => log.error('checkForUpdates', error))
}

export async function downloadUpdate(updater: AppUpdater) {
  try {
    log.info('download-update', await updater.downloadUpdate())
  } catch (error) {
    log.error('download-update', error)
  }
}
