import { t } from '@/base/i18n'
import { generateDownloadUrl } from '../generateDownloadUrl'
import { getRequestBaseUrl } from '../getRequestBaseUrl'
import { path } from '../request/path'
import { request } from '../request/request'
import type { Id, Query } from '../request/types'

/** The file as it was uploaded. */
export function downloadFile(fileId: Id, params?: { cmp_id?: Id }) {
  return request({ url: path`/files/${fileId}/download`, params, responseType: 'blob' })
}

/** The file's PDF rendition. */
export function downloadFilePdf(fileId: Id, params?: Query) {
  return request({ url: path`/files/${fileId}/download_pdf`, params, responseType: 'blob' })
}

/** The address from which a viewer fetches the PDF rendition by itself. */
export function getFileDownloadURL(fileId: Id, compareId: Id): string {
  return generateDownloadUrl(path`/files/${fileId}/download_pdf`, { cmp_id: compareId })
}

/** The table of differences, as a spreadsheet. */
export function exportDiffResult(compareId: Id) {
  return request({ url: path`/compares/${compareId}/excel`, responseType: 'blob' })
}

/** The bytes of the server-rendered HTML. */
export function downloadHTML(compareId: Id, fileId: Id) {
  return request({ url: path`/compares/${compareId}/files/${fileId}/download_html`, responseType: 'arraybuffer' })
}

/** The two Word documents as one, with tracked changes. `token` is the one in the comparison's record. */
export function getRevisionFileURL(compareId: Id, token = ''): string {
  const address = `${getRequestBaseUrl()}${path`/compares/${compareId}/revision-file`}?${new URLSearchParams({ token })}`
  return new URL(address, location.href).href
}

/** The file at an address of the API. Any other address is refused: the request would take the user's tokens there. */
export async function downloadFromAddress(address: string) {
  const base = new URL(`${getRequestBaseUrl()}/`, location.href).href
  const { href } = URL.canParse(address, base) ? new URL(address, base) : { href: '' }
  if (!address || !href.startsWith(base)) throw { message: t('文档地址无效') }
  return request({ url: href.slice(base.length - 1), responseType: 'blob' })
}

/** The file with the differences as annotations. The server writes it on demand, which can take minutes. */
export function downloadAnnotation(compareId: Id, fileId: Id) {
  return request({ url: path`/diff/${compareId}/file/${fileId}/download-annotation`, responseType: 'blob', timeout: 0 })
}

/** Rejects when the annotated file cannot be made. */
export function checkExportAnnotationFile(compareId: Id, fileId: Id) {
  return request({ url: path`/diff/${compareId}/file/${fileId}/check-download-annotation` })
}
