import type { PdfViewerApp } from '../PdfViewerApp'
import { requireEngine, requireEnginePage } from './pageAccess'

/** A picture of any page, `scale` times as large as the screen shows it, in device pixels. The caller closes it. */
export async function drawPageImage(app: PdfViewerApp, pageNumber: number, scale: number): Promise<ImageBitmap> {
  const view = app.pages[pageNumber - 1]
  if (!view) throw new Error(`The document has no page ${pageNumber}`)
  const page = await requireEnginePage(app, pageNumber)
  // Until it has its page, a view has the size of the document's first.
  if (!view.pdfPage) view.setPdfPage(page)

  const toPixels = (length: number) => Math.max(Math.floor(length * scale * devicePixelRatio), 1)
  return requireEngine(app).getImageData({
    index: pageNumber - 1,
    width: toPixels(view.viewport.width),
    height: toPixels(view.viewport.height),
    rotation: view.rotation,
    devicePixelRatio,
    watermark: 0,
  })
}
