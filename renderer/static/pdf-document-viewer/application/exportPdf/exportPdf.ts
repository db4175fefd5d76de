import type { PdfViewerApp } from '../PdfViewerApp'
import { type CollaborationObjects, readCollaborationObjects, toCollaborationObjects } from './CollaborationObjects'
import { type CommentThread, commentsToRecords } from './commentsToRecords'
import { getSharedPages } from './findDeletedByPeers'
import { relinkCommentReplies } from './relinkCommentReplies'
import { saveAnnotationsToPdf } from './saveAnnotationsToPdf'

export interface ExportOptions {
  /** Defaults to the document's. */
  fileName?: string
}

export interface AnnotationExportOptions extends ExportOptions {
  /** Gives the objects that are to be exported. */
  filter?(objects: CollaborationObjects): CollaborationObjects
}

/** Marks of custom types belong to the host's screen and are never exported. */
export async function exportPdfFile(app: PdfViewerApp, { filter, fileName = app.fileName }: AnnotationExportOptions) {
  const shown = app.annotationManager.filter(({ data }) => !data.customType).map(({ data }) => data)
  const replaced = new Map(app.removedAnnotations)
  for (const { id, pageNumber } of shown) replaced.set(id, pageNumber)
  const shared = getSharedPages(app)

  const objects = toCollaborationObjects(shown)
  const records = relinkCommentReplies(readCollaborationObjects(filter ? filter(objects) : objects))
  offerDownload(await saveAnnotationsToPdf(app, records, replaced, shared), fileName)
}

export async function exportPdfForTavrelle(
  app: PdfViewerApp,
  comments: readonly CommentThread[],
  { fileName = app.fileName }: ExportOptions,
) {
  offerDownload(await saveAnnotationsToPdf(app, commentsToRecords(comments)), fileName)
}

function offerDownload(bytes: Uint8Array<ArrayBuffer>, fileName: string): void {
  const href = URL.createObjectURL(new Blob([bytes], { type: 'application/pdf' }))
  Object.assign(document.createElement('a'), { href, download: fileName }).click()
  URL.revokeObjectURL(href)
}
