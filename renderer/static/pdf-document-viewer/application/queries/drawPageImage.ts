import { requireEngine, requirePageView } from '@viewer/core/pageAccess'
import type { PdfViewerApp } from '../PdfViewerApp'

/** A picture of any page, `scale` times as large as the screen shows it, in device pixels. The caller closes it. */
export async function drawPageImage(app: PdfViewerApp, pageNumber: number, scale: number): Promise<ImageBitmap> {
  const view = await requirePageView(app, pageNumber)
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
