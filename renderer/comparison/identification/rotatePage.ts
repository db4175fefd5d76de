import type { PdfViewerApp } from '@viewer/index'
import { getRotationOffsets, rotatedBoundingSize } from './rotatedSizes'

/** What the scroll bar takes of the viewer's width, in CSS pixels. */
const SCROLL_BAR_ROOM = 20

export interface PageRotation {
  pageNumber: number
  /** Any angle, in degrees, clockwise. */
  rotation: number
}

/**
 * Turns the image of a drawn page. One that would be too wide for a viewer that fits pages to its width is only made
 * smaller: it is then drawn again, and the host, which calls this after every drawing, has it turned by the next call.
 */
export function rotatePage({ pages, pdfViewer, appContainer }: PdfViewerApp, { pageNumber, rotation }: PageRotation) {
  const view = pages[pageNumber - 1]
  const wrapper = view?.div.querySelector<HTMLElement>('.canvasWrapper')
  if (!wrapper || !pdfViewer) return
  const { width, height } = view.viewport
  const bounds = rotatedBoundingSize(width, height, rotation)
  const room = appContainer.clientWidth - SCROLL_BAR_ROOM

  // A hidden viewer has no room at all.
  if (pdfViewer.currentScaleValue === 'page-width' && room > 0 && Math.trunc(bounds.width) > room) {
    view.update({ scale: (view.scale * room) / bounds.width })
    pdfViewer.update()
    return
  }

  const { offsetX, offsetY } = getRotationOffsets(width, height, rotation)
  view.div.dataset.rotation = String(rotation)
  Object.assign(view.div.style, { width: `${bounds.width}px`, height: `${bounds.height}px` })
  Object.assign(wrapper.style, {
    width: `${width}px`,
    height: `${height}px`,
    transform: `translate(${offsetX}px, ${offsetY}px) rotate(${rotation}deg)`,
  })
}
