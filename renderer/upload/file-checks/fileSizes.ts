import { t } from '@/base/i18n'
import { store } from '@/store/store'

const MB = 1024 ** 2
const GB = 1024 ** 3
const DEFAULT_LIMIT_MB = 100

/** The largest document, in MB. */
export function getMaxFileSize(): number {
  return store.state.config.max_file_size_mb || DEFAULT_LIMIT_MB
}

/** The largest document inside an archive, in MB. */
export function getMaxZIPFileSize(): number {
  return store.state.config.compressed_file_max_size_mb || DEFAULT_LIMIT_MB
}

/** The largest archive. Where the server names no limit, it is left to refuse the upload itself. */
export function getMaxUploadZIPSizeGB(): number {
  return (store.state.config.compressed_max_size_mb ?? Number.POSITIVE_INFINITY) / 1024
}

export function commonCheckFileSize(bytes: number, limitMB: number): void {
  if (bytes === 0) throw new Error(t('文件大小不能为0KB'))
  if (bytes / MB > limitMB) {
    throw new Error(t('上传文档大小不能超过 {MaxFileSize}MB，请重新上传', { MaxFileSize: limitMB }))
  }
}

export function checkFileSizeValid(bytes: number): void {
  commonCheckFileSize(bytes, getMaxFileSize())
}

export function checkZIPSizeValid(bytes: number): true {
  const limitGB = getMaxUploadZIPSizeGB()
  if (bytes / GB <= limitGB) return true
  throw new Error(t('上传文档大小不能超过 {MaxFileSize}GB，请重新上传', { MaxFileSize: limitGB }))
}
