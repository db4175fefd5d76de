import type { AnnotationManager } from '@viewer/annotations/AnnotationManager'
import { PopupAnnotationElement } from '@viewer/annotations/popup/PopupAnnotationElement'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import { isReply } from '@viewer/core/annotationObjects/isReply'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType } from '@viewer/core/viewerUtils'
import { sortBy, without } from 'lodash-es'
import { isListed, isShareable, readPageRecord, readRecord, type SharedObjects } from './sharedDocument'

/** What a viewer has to do to show the shared document. */
export interface ViewerUpdate {
  /** New and changed records, each after the one it belongs to. */
  added: AnnotationData[]
  removed: string[]
}

export function getShareableRecords(manager: AnnotationManager, pageNumber: number): AnnotationData[] {
  return manager.getAnnotsNotCustom(pageNumber).flatMap(({ data }) => (isShareable(data) ? data : []))
}

/** The update for these keys of the shared map. A key that the map lacks has been deleted. */
export function collectUpdate(
  objects: SharedObjects,
  keys: Iterable<string>,
  manager: AnnotationManager,
): ViewerUpdate {
  const changed = new Set(keys)
  const added = readRecords(objects, [...changed])
  const removed = [...changed].flatMap((key) => {
    const page = readPageRecord(objects, key)
    if (!page) return key in objects ? [] : key
    const ids = getShareableRecords(manager, page.page + 1).map(({ id }) => id)
    return ids.filter((id) => !(id in objects) && !isListed(page, id))
  })

  // An annotation that one peer deleted while another changed it comes back, and with it what is left of its thread.
  const arriving = new Set(added.flatMap(({ id }) => (manager.has(id) ? [] : id)))
  const unshown = Object.keys(objects).filter((key) => !changed.has(key) && !manager.has(key))
  const threads = readRecords(objects, unshown).filter((data) => arriving.has(data.parentId ?? data.inReplyTo ?? ''))
  return { added: inThreadOrder([...added, ...threads]), removed }
}

/** A record that cannot be drawn does not keep the others from being shown. */
export function showUpdate(app: PdfViewerApp, { added, removed = [] }: Partial<ViewerUpdate>): void {
  for (const id of removed) app.annotationManager.remove(id, false)
  for (const record of added ?? []) {
    try {
      app.annotationManager.setData(record, false)
    } catch (error) {
      console.error(`The shared annotation ${record.id} could not be shown`, error)
    }
  }
  joinReplies(app, new Set(added?.map(({ id, inReplyTo }) => inReplyTo ?? id)))
}

function readRecords(objects: SharedObjects, keys: readonly string[]): AnnotationData[] {
  return keys.flatMap((key) => readRecord(objects, key) ?? [])
}

const byAge = (a: AnnotationData, b: AnnotationData) =>
  (a.modificationDate ?? 0) - (b.modificationDate ?? 0) || a.id.localeCompare(b.id)

function inThreadOrder(records: readonly AnnotationData[]): AnnotationData[] {
  const others = records.filter((record) => !isReply(record))
  const popupsLast = sortBy(others, ({ annotationType }) => annotationType === AnnotationType.Popup)
  return [...popupsLast, ...records.filter(isReply).sort(byAge)]
}

/** When two peers reply at the same time, one's record of the parent survives, and it lists only that peer's reply. */
function joinReplies(app: PdfViewerApp, parentIds: ReadonlySet<string>): void {
  const replies = app.annotationManager.filter(({ data }) => isReply(data)).map(({ data }) => data)
  for (const reply of replies.sort(byAge)) {
    const parent = app.annotationManager.getById(reply.inReplyTo ?? '')?.data
    if (!parent || !parentIds.has(parent.id)) continue
    parent.replyIds = [...without(parent.replyIds, reply.id), reply.id]
    const popup = app.getAnnotationById(parent.popupId ?? '')
    if (!(popup instanceof PopupAnnotationElement)) continue
    popup.replyData.sort(byAge)
    popup.refresh()
  }
}
