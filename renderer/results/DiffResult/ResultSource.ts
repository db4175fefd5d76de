import { downloadHTML, getFileDownloadURL } from '@/session/api/files'
import { downloadSharedPdf, downloadShareHTML } from '@/session/api/shares'
import type { CompareInfo } from '@/session/protocol/CompareInfo'
import type { CompareId, Side } from '@/session/protocol/DiffRecord'
import { getPDFDocumentURL } from '@/store/modules/demoData'
import { store } from '@/store/store'

/** One document of a loaded record. */
export interface ResultFile {
  compareId: CompareId
  fileId: number
  side: Side
}

/** Where a result comes from. Everything but the documents goes into the store. */
export interface ResultSource {
  kind: 'own' | 'shared' | 'demo'
  /** The two documents have traded places. */
  reverse?: boolean
  /** Gives nothing when the store has moved on to another result meanwhile. */
  loadRecord(): Promise<CompareInfo | undefined>
  loadDifferences(compareId: CompareId): Promise<unknown>
  loadOutlines(files: readonly ResultFile[]): Promise<unknown>
  /** An address that the viewer can open, or the bytes where it could not. */
  fetchPdf(file: ResultFile): Promise<string | Blob>
  /** In UTF-8. Absent where no document is shown as HTML. */
  fetchHtml?(file: ResultFile): Promise<Uint8Array>
}

function loadOutlines(files: readonly ResultFile[], shareKey?: string) {
  const load = ({ compareId, fileId }: ResultFile) =>
    store.dispatch('pdfDiffResultModule/getSyllabus', { compareId, fileId, shareKey })
  return Promise.all(files.map(load))
}

/** `id` is the one in the address, which may be a uuid. */
export function ownResult(id: CompareId, reverse: boolean): ResultSource {
  return {
    kind: 'own',
    reverse,
    loadRecord: () => store.dispatch('pdfDiffResultModule/getCompareInfo', { compareId: id, params: { reverse } }),
    loadDifferences: (compareId) =>
      store.dispatch('pdfDiffResultModule/getDiffResult', { compareId, reverse, getIgnore: true }),
    loadOutlines,
    fetchPdf: async ({ fileId, compareId }) => getFileDownloadURL(fileId, compareId),
    fetchHtml: ({ compareId, fileId }) => downloadHTML(compareId, fileId),
  }
}

export function sharedResult(shareKey: string): ResultSource {
  const password = store.getters['shareModule/sharePasswordParams']
  return {
    kind: 'shared',
    loadRecord: () => store.dispatch('pdfDiffResultModule/getShareCompareInfo', shareKey),
    loadDifferences: () => store.dispatch('pdfDiffResultModule/getShareDiffResult', shareKey),
    loadOutlines: (files) => loadOutlines(files, shareKey),
    fetchPdf: async ({ fileId }) =>
      new Blob([await downloadSharedPdf(shareKey, fileId, password)], { type: 'application/pdf' }),
    fetchHtml: ({ fileId }) => downloadShareHTML(shareKey, fileId, password),
  }
}

export function demoResult(): ResultSource {
  return {
    kind: 'demo',
    loadRecord: () => store.dispatch('pdfDiffResultModule/getDemoCompareInfo'),
    loadDifferences: () => store.dispatch('pdfDiffResultModule/getDemoDiffResult'),
    loadOutlines: () => store.dispatch('pdfDiffResultModule/getDemoSyllabus'),
    fetchPdf: async ({ side }) => getPDFDocumentURL()[side === 'left' ? 0 : 1],
  }
}
