import type { PDFDocumentProxy } from '../library/pdfLibrary'
import type { ViewerApplication } from './ViewerApplication'

/** Labels that only count from 1, or are all empty, say no more than the page numbers. */
function areLabelsTelling(labels: readonly string[]): boolean {
  return labels.some((label, index) => label !== String(index + 1)) && labels.some((label) => label !== '')
}

export async function initializePageLabels(app: ViewerApplication, pdfDocument: PDFDocumentProxy) {
  const labels = await pdfDocument.getPageLabels()
  const { pdfViewer, toolbar } = app
  if (!pdfViewer || pdfDocument !== app.pdfDocument) return
  if (!labels || app.AppOptions.get('disablePageLabels') || !areLabelsTelling(labels)) return
  pdfViewer.setPageLabels(labels)
  app.pdfThumbnailViewer?.setPageLabels(labels)
  toolbar?.setPagesCount(labels.length, true)
  toolbar?.setPageNumber(pdfViewer.currentPageNumber, pdfViewer.currentPageLabel)
}
