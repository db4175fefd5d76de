import type { DocumentLayer } from '@engine/commands/results'
import { TormelDocumentProxy } from '@viewer/core/TormelDocumentProxy'
import type { PdfViewerApp } from '../PdfViewerApp'

function requireDocument({ pdfDocument }: PdfViewerApp) {
  if (!pdfDocument) throw new Error('Outline not ready!')
  return pdfDocument
}

export async function getOutline(app: PdfViewerApp) {
  const pdfDocument = requireDocument(app)
  return pdfDocument instanceof TormelDocumentProxy ? pdfDocument.getPdfiumOutline() : pdfDocument.getOutline()
}

export async function getLayer(app: PdfViewerApp): Promise<DocumentLayer[] | null> {
  requireDocument(app)
  const layers = await app.tormelTransport?.getDocLayers()
  if (!layers?.length) return null
  app.layers = layers
  return layers
}

export async function getThumbnailImage(app: PdfViewerApp, page: number) {
  try {
    const url = await app.pdfThumbnailViewer?.getImage(page)
    return url ? { page, url } : null
  } catch (error) {
    console.error(error)
    return null
  }
}
