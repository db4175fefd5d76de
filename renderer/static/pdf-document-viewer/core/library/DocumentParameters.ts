import type { DocumentLoadingTask } from './DocumentLoadingTask'
import type { getDocument, PDFDocumentProxy, PDFPageProxy } from './pdfLibrary'

type LibraryParameters = Extract<Parameters<typeof getDocument>[0], { cMapUrl?: string }>

export const DEFAULT_CHUNK_SIZE = 65536

/** What opens a document: the PDF library's own parameters, and those of our loader. */
export interface DocumentParameters
  extends Omit<LibraryParameters, 'url' | 'data' | 'range' | 'worker' | 'httpHeaders' | 'withCredentials'> {
  /** Address of the PDF library's worker script. */
  workerSrc: string
  url?: string
  /** The whole file, in place of `url`. It is copied. */
  data?: Uint8Array | ArrayBuffer
  /** "HEAD" asks for the file's size without starting its download. */
  streamHttpMethod?: 'GET' | 'HEAD'
  /** Gives the bytes [begin, end) when someone else loads the file's ranges. */
  readRange?: (range: { begin: number; end: number }) => Promise<Uint8Array>
  createDocumentProxy?: (document: PDFDocumentProxy, task: DocumentLoadingTask) => PDFDocumentProxy
  createPDFPageProxy?: (page: PDFPageProxy) => PDFPageProxy
}
