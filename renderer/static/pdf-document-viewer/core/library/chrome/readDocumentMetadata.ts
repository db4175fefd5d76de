import type { PDFDocumentProxy } from '../pdfLibrary'

/** The entries of a document's information dictionary, and what the library adds to them. */
export interface DocumentInfo {
  Title?: string
  Author?: string
  Subject?: string
  Keywords?: string
  Creator?: string
  Producer?: string
  CreationDate?: string
  ModDate?: string
  PDFFormatVersion?: string
  IsLinearized?: boolean
}

export interface DocumentMetadata {
  info: DocumentInfo
  /** The XMP entries, when the document has some. */
  metadata: { get(name: string): unknown } | null
  contentDispositionFilename?: string | null
  contentLength?: number | null
}

/** The library declares less of this answer than it gives. */
export function readDocumentMetadata(pdfDocument: PDFDocumentProxy): Promise<DocumentMetadata> {
  return pdfDocument.getMetadata()
}
