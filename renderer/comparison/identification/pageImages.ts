import type { Rect } from '@viewer/core/viewerUtils'
import { getViewportInfo } from '@viewer/core/viewerUtils'
import type { PageView, PdfViewerApp } from '@viewer/index'
import { rotatedBoundingSize, type Size } from './rotatedSizes'

export interface CropRequest {
  pageNumber: number
  /** In points. On a turned page they count from the corner of the box around it. */
  outline: Readonly<Rect>
  scale?: number
  /** An image of the whole page, at any size. Without one the page has to be drawn on the screen. */
  pageCanvas?: HTMLCanvasElement | null
  /** Degrees. Counts only while `rotatePage` has not turned the page. */
  pageCanvasRotation?: number
}

/** In pixels: by less than this an edge is only inexactly computed. */
const ROUNDING = 0.01

function requirePageView(viewer: PdfViewerApp, pageNumber: number): PageView {
  const view = viewer.pages[pageNumber - 1]
  if (!view) throw new Error(`The document has no page ${pageNumber}`)
  return view
}

/** At least a pixel each way, since nothing can be drawn from a canvas without area. */
function paintCanvas({ width, height }: Size, paint: (context: CanvasRenderingContext2D) => void): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(width, 1)
  canvas.height = Math.max(height, 1)
  const context = canvas.getContext('2d')
  if (!context) throw new Error('The canvas cannot be drawn on')
  paint(context)
  return canvas
}

export async function getPageCanvas(viewer: PdfViewerApp, pageNumber: number, scale: number) {
  const image = await viewer.drawPageImage(pageNumber, scale)
  const canvas = paintCanvas(image, (context) => context.drawImage(image, 0, 0))
  image.close()
  return canvas
}

export function cropBlock(viewer: PdfViewerApp, request: CropRequest): HTMLCanvasElement {
  const { pageNumber, outline, scale = 1, pageCanvas, pageCanvasRotation = 0 } = request
  const view = requirePageView(viewer, pageNumber)
  const source = pageCanvas ?? view.canvas
  if (!source) throw new Error(`Page ${pageNumber} has not been drawn`)

  const shownPerPoint = getViewportInfo(view).scale
  // Measured, also for the page's own canvas: at high zooms that has fewer pixels than the screen.
  const pixelsPerPoint = (shownPerPoint * source.width) / view.viewport.width
  const resultPerPoint = pageCanvas && scale === 1 ? pixelsPerPoint : shownPerPoint * scale
  const angle = Number(view.div.dataset.rotation ?? pageCanvasRotation)
  const turned = rotatedBoundingSize(source.width, source.height, angle)
  const zoom = resultPerPoint / pixelsPerPoint
  const [x1, y1, x2, y2] = outline.map((edge) => edge * resultPerPoint)
  // By whole pixels, which keeps an unturned copy sharp. A row that the outline covers in part may hold a comma's tail.
  const [left, top, bottom] = [Math.round(x1), Math.floor(y1 + ROUNDING), Math.ceil(y2 - ROUNDING)]

  return paintCanvas({ width: Math.round(x2 - x1), height: bottom - top }, (context) => {
    context.translate(-left, -top)
    context.scale(zoom, zoom)
    context.translate(turned.width / 2, turned.height / 2)
    context.rotate((angle * Math.PI) / 180)
    context.drawImage(source, -source.width / 2, -source.height / 2)
  })
}
