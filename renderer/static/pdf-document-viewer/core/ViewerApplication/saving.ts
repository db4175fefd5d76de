import type { PDFDocumentProxy } from '../library/pdfLibrary'
import type { ViewerApplication } from './ViewerApplication'

/** Hands the user the document as it was loaded, fetching what is still missing of it. */
export async function downloadDocument(app: ViewerApplication) {
  const { pdfDocument, _downloadUrl: url, _docFilename: filename } = app
  if (!pdfDocument) return
  try {
    app.downloadManager?.download(await pdfDocument.getData(), url, filename)
  } catch (reason) {
    if (pdfDocument === app.pdfDocument) app._otherError(app.l10n.format('loading_error'), reason)
  }
}

/** Hands the user a file that is embedded in the document. */
export async function saveAttachment(app: ViewerApplication, id: string, filename: string) {
  const { pdfDocument } = app
  try {
    const content = await pdfDocument?.getAttachmentContent(id)
    if (!content) throw new Error(`The document does not hold the content of ${filename}`)
    app.downloadManager?.downloadData(content, filename, 'application/octet-stream')
  } catch (reason) {
    if (pdfDocument === app.pdfDocument) app._otherError(app.l10n.format('loading_error'), reason)
  }
}

/** Hands the user the document with its form data, or as it was loaded when that fails. */
export async function saveDocument(app: ViewerApplication) {
  const { pdfDocument, pdfScriptingManager } = app
  if (!pdfDocument || app._saveInProgress) return
  app._saveInProgress = true
  try {
    await pdfScriptingManager?.dispatchWillSave()
    const { _downloadUrl: url, _docFilename: filename } = app
    app._ensureDownloadComplete()
    app.downloadManager?.download(await pdfDocument.saveDocument(), url, filename)
  } catch {
    await app.download()
  } finally {
    app._saveInProgress = false
    await pdfScriptingManager?.dispatchDidSave()
  }
}

/** While the form data differ from what was saved, the page asks before it is left. */
export function watchFormData(app: ViewerApplication, pdfDocument: PDFDocumentProxy) {
  // A listener of its own, so that saving in one viewer does not lift the guard of another.
  const guard = (event: BeforeUnloadEvent) => {
    event.preventDefault()
    event.returnValue = ''
  }
  Object.assign(pdfDocument.annotationStorage, {
    onSetModified() {
      app._annotationStorageModified = true
      window.addEventListener('beforeunload', guard, { signal: app._documentLifetime.signal })
    },
    onResetModified() {
      app._annotationStorageModified = false
      window.removeEventListener('beforeunload', guard)
    },
  })
}
