import type { PdfViewerApp } from '../PdfViewerApp'
import type { ElementFilter } from './records'

/** Gives the elements that pass the filter one z-index above every other widget of their pages. */
export function bringToFront(app: PdfViewerApp, filter: ElementFilter): void {
  const { widgetManager } = app.UIManager
  const elements = app.filterAnnotation(filter)
  const pageNumbers = [...new Set(elements.map(({ pageNumber }) => pageNumber))]
  const zIndex = 1 + Math.max(0, ...pageNumbers.map((pageNumber) => widgetManager.getMaxZIndex(pageNumber)))
  for (const element of elements) element.zIndex = zIndex
  for (const pageNumber of pageNumbers) widgetManager.sortedWidgetDom(pageNumber)
}
