import type { PdfViewerApp } from '../PdfViewerApp'
import { type CollaborationObjects, readCollaborationObjects, toCollaborationObjects } from './CollaborationObjects'
import { collectMarks } from './collectMarks'
import { type CommentThread, commentsToRecords } from './commentsToRecords'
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

export async function exportPdfFile(app: PdfViewerApp, { filter, fileName = app.fileName }: AnnotationExportOptions) {
  const marks = collectMarks(app)
  const objects = toCollaborationObjects(marks.records)
  const records = relinkCommentReplies(readCollaborationObjects(filter ? filter(objects) : objects))
  offerDownload(await saveAnnotationsToPdf(app, { ...marks, records }), fileName)
}

export async function exportPdfForTavrelle(
  app: PdfViewerApp,
  comments: readonly CommentThread[],
  { fileName = app.fileName }: ExportOptions,
) {
  const marks = { records: commentsToRecords(comments), replaced: new Map(), shared: new Map() }
  offerDownload(await saveAnnotationsToPdf(app, marks), fileName)
}

function offerDownload(bytes: Uint8Array<ArrayBuffer>, fileName: string): void {
  const href = URL.createObjectURL(new Blob([bytes], { type: 'application/pdf' }))
  Object.assign(document.createElement('a'), { href, download: fileName }).click()
  URL.revokeObjectURL(href)
}
