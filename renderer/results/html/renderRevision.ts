import { renderAsync } from 'docx-preview'
import { type CleanDocument, cleanDocumentHtml } from '@/comparison/html-viewer/cleanDocumentHtml'

/** A Word file with its tracked changes, as HTML that is safe to show. */
export async function renderRevision(file: BlobPart): Promise<CleanDocument> {
  // a document without a window, where nothing loads or runs
  const { body } = document.implementation.createHTMLDocument()
  const options = { renderChanges: true, renderAltChunks: false, useBase64URL: true, ignoreFonts: true }
  await renderAsync(new Blob([file]), body, undefined, options)
  return cleanDocumentHtml(body.innerHTML)
}
