import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { PageView } from '@viewer/core/library/PageView'
import type { PdfViewerApp } from '../PdfViewerApp'
import { getSharedPages, type SharedPages } from './findDeletedByPeers'

/** The viewer's marks, and what they mean for the annotations of the file. */
export interface Marks {
  records: readonly AnnotationData[]
  /** Page numbers, by id and where known, of the annotations for which the file's own version no longer counts. */
  replaced: ReadonlyMap<string, number | undefined>
  /** The pages on which a collaboration's list counts too. */
  shared: SharedPages
}

/**
 * The marks to export or print. Those of custom types are neither: they belong to the host's screen. `pages` are those
 * whose shared lists are needed. The records are always all, since comments may have begun on another page.
 */
export function collectMarks(app: PdfViewerApp, pages: readonly PageView[] = app.pages): Marks {
  const records = app.annotationManager.filter(({ data }) => !data.customType).map(({ data }) => data)
  const replaced = new Map(app.removedAnnotations)
  for (const { id, pageNumber } of records) replaced.set(id, pageNumber)
  return { records, replaced, shared: getSharedPages(app, pages) }
}
