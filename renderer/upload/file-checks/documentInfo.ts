import { getFileIconSuffix } from '@/session/api/fileKinds'
import { convertPDFDateToStandardFormat, convertWordDateToStandardFormat } from './documentDates'
import { withPdfDocument } from './openPdf'

const CORE_PROPERTIES = 'docProps/core.xml'
/** Real ones have a few hundred bytes; an archive must not be able to make the page inflate gigabytes. */
const MAX_CORE_PROPERTIES_BYTES = 1024 ** 2

export interface DocumentMeta {
  /** Absent for a file that is neither PDF nor Word. Dates are "YYYY-MM-DD HH:mm:ss" or empty. */
  meta?: { author?: string; last_modified_by?: string; created: string; modified: string }
}

export async function getDocumentInfo(file: File): Promise<DocumentMeta> {
  const suffix = getFileIconSuffix(file.name)
  if (suffix === 'doc' || suffix === 'docx') return getWordDocumentInfo(file)
  return suffix === 'pdf' ? getPDFDocumentInfo(file) : {}
}

export async function getPDFDocumentInfo(file: File): Promise<DocumentMeta> {
  const info = await withPdfDocument(file, (pdf) => pdf.executeCommand({ name: 'getMetadata', args: [] }))
  if (!info) throw new Error(`${file.name} was not opened as a PDF`)
  return {
    meta: {
      author: info.Author,
      created: convertPDFDateToStandardFormat(info.CreationDate),
      modified: convertPDFDateToStandardFormat(info.ModDate),
    },
  }
}

export async function getWordDocumentInfo(file: File): Promise<DocumentMeta> {
  const properties = [...(await readCoreProperties(file)).children]
  const read = (name: string) => properties.find(({ localName }) => localName === name)?.textContent.trim()
  return {
    meta: {
      author: read('creator'),
      last_modified_by: read('lastModifiedBy'),
      created: convertWordDateToStandardFormat(read('created')),
      modified: convertWordDateToStandardFormat(read('modified')),
    },
  }
}

/** Reads the archive's directory and this one entry, so a large document takes no longer than a small one. */
async function readCoreProperties(file: File): Promise<Element> {
  const { unzip } = await import('unzipit')
  const { [CORE_PROPERTIES]: entry } = (await unzip(file)).entries
  const xml = entry && entry.size <= MAX_CORE_PROPERTIES_BYTES ? await entry.text() : ''
  const root = new DOMParser().parseFromString(xml, 'application/xml').documentElement
  if (root.localName !== 'coreProperties') throw new Error(`${file.name} has no core properties`)
  return root
}
