import type { AnnotationElement } from '@viewer/annotations/AnnotationElement'
import type { AnnotationEntry } from '@viewer/annotations/AnnotationManager'
import { isPointInRect, type Point } from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '../PdfViewerApp'

// Points are in CSS pixels of the page's annotation layer. Popups are never found.

export function getEntriesAt(app: PdfViewerApp, pageNumber: number, point: Readonly<Point>): AnnotationEntry[] {
  return app.annotationManager
    .getByPage(pageNumber)
    .filter(({ el }) => el && !el.isPopup && isPointInRect(el.outline, point))
}

/** The annotations at a point, but only those that have an area. */
export function getElementsAt(app: PdfViewerApp, pageNumber: number, point: Readonly<Point>): AnnotationElement[] {
  return getEntriesAt(app, pageNumber, point).flatMap(({ el }) => (el?.width && el.height ? [el] : []))
}
