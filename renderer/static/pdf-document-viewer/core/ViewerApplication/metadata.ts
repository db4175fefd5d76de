import { readDocumentMetadata } from '../library/chrome/readDocumentMetadata'
import type { PDFDocumentProxy } from '../library/pdfLibrary'
import type { ViewerApplication } from './ViewerApplication'

export async function initializeMetadata(app: ViewerApplication, pdfDocument: PDFDocumentProxy) {
  const { info, metadata, contentDispositionFilename, contentLength } = await readDocumentMetadata(pdfDocument)
  if (pdfDocument !== app.pdfDocument) return
  app.documentInfo = info
  app.metadata = metadata
  app._contentDispositionFilename = contentDispositionFilename ?? null
  app._contentLength ??= contentLength ?? null

  const title = [metadata?.get('dc:title'), info.Title].find((text) => typeof text === 'string' && text.trim())
  if (title) app.setTitle(`${title} - ${app._docFilename}`)
  else if (contentDispositionFilename) app.setTitle(contentDispositionFilename)
  app.eventBus.dispatch('metadataloaded', { source: app })
}

/** What a document's scripts may know about the document. */
export async function getScriptingDocProperties(app: ViewerApplication, pdfDocument: PDFDocumentProxy) {
  const { info, metadata, contentLength } = await readDocumentMetadata(pdfDocument)
  return {
    ...info,
    URL: app.url,
    baseURL: app.baseUrl,
    filename: app._docFilename,
    filesize: app._contentLength ?? contentLength,
    authors: metadata?.get('dc:creator'),
    numPages: pdfDocument.numPages,
  }
}
