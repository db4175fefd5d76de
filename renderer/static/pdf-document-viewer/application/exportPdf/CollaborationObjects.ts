import type { EnginePageRecord } from '@engine/EngineAnnotationObjects'
import type { ViewerAnnotationObjects } from '@viewer/core/annotationObjects'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { isTableType } from '@viewer/core/viewerUtils'

/** Page records under "page_" and the page's index; annotation records, or their JSON text, under their ids. */
export type CollaborationObjects = ViewerAnnotationObjects['objects']

export function createPageRecord(page: number): EnginePageRecord {
  return { Annots: [], Type: 'Page', page, pageId: `page_${page}`, qel_annots: [] }
}

/** The records as JSON text, which later edits do not reach, with a page record for each of their pages. */
export function toCollaborationObjects(records: readonly AnnotationData[]): CollaborationObjects {
  const objects: CollaborationObjects = {}
  const pages = new Map<number, EnginePageRecord>()
  for (const record of records) {
    const page = pages.get(record.pageNumber) ?? createPageRecord(record.pageNumber - 1)
    pages.set(record.pageNumber, page)
    objects[record.id] = JSON.stringify(record)
    objects[page.pageId] = page
    page[isTableType(record.annotationType) ? 'qel_annots' : 'Annots'].push(record.id)
  }
  return objects
}

/** The annotation records, parsed. Page records that list one of the viewer's ids without its record are reported. */
export function readCollaborationObjects(objects: CollaborationObjects): AnnotationData[] {
  const records: AnnotationData[] = []
  for (const value of Object.values(objects)) {
    const entry: AnnotationData | EnginePageRecord = typeof value === 'string' ? JSON.parse(value) : value
    if ('id' in entry) {
      records.push(entry)
      continue
    }
    const after = entry.Annots.filter((id) => id in objects || !id.startsWith('ann_'))
    if (after.length < entry.Annots.length) {
      console.warn(`page ${entry.page} 出现无效的annotId: `, { before: entry.Annots, after })
    }
  }
  return records
}
