import type { AnnotationElement } from '@viewer/annotations/AnnotationElement'
import type { UpdateAnnotOptions } from '@viewer/annotations/AnnotationService'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType } from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '../PdfViewerApp'

export type ElementFilter = (element: AnnotationElement) => unknown

export function insertAnnotation(app: PdfViewerApp, records: readonly AnnotationData[]): (AnnotationElement | null)[] {
  return records.map((record) => {
    record.subtype = AnnotationType[record.annotationType]
    app.annotationManager.setData(record, false)
    return app.getAnnotationById(record.id)
  })
}

export function updateAnnotations(
  app: PdfViewerApp,
  records: readonly AnnotationData[],
  { updateModificationDate = true, forceRender = true }: UpdateAnnotOptions = {},
): void {
  for (const record of records) {
    record.subtype ??= AnnotationType[record.annotationType]
    if (updateModificationDate) record.modificationDate = Date.now()
    app.annotationManager.setData(record, Boolean(app.collabService) && !record.identification, forceRender)
  }
}

/**
 * An annotation of the file whose page has yet to be drawn has no record, so the answer is false. But it is not shown
 * then either: what a user deleted in an earlier session, a host deletes again as soon as the document is open.
 */
export function removeAnnotation(app: PdfViewerApp, id: string): boolean {
  const hasRecord = app.annotationManager.remove(id)
  if (!hasRecord && !app.removedAnnotations.has(id)) app.removedAnnotations.set(id, undefined)
  return hasRecord
}

export function filterAnnotation(app: PdfViewerApp, filter: ElementFilter = () => true): AnnotationElement[] {
  return app.annotationManager.filter().flatMap(({ el }) => (el && filter(el) ? [el] : []))
}
