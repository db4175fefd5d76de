import type { EngineAnnotationObjects, EnginePageRecord } from '@engine/EngineAnnotationObjects'
import { toEngineAnnotationObjects } from '@viewer/core/annotationObjects'
import { getDictionary, readModificationDate } from '@viewer/core/annotationObjects/toAnnotationData'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { generateAnnotationId, isTableType, type Rect } from '@viewer/core/viewerUtils'
import { createPageRecord } from './CollaborationObjects'

/** The flag in an annotation's "F" that hides it. */
const HIDDEN = 2

/** A page as the file has it. */
export interface StoredPage {
  index: number
  view: Rect
  annotations: EngineAnnotationObjects
}

/**
 * What the pages are to hold afterwards. The engine removes whatever it is not given, so the file's own annotations
 * go back to it as they are, apart from the `replacedIds`: those stay only if there is a record for them.
 */
export function prepareEngineAnnotations(
  records: readonly AnnotationData[],
  pages: readonly StoredPage[],
  replacedIds: ReadonlySet<string>,
): EngineAnnotationObjects {
  const stored: EngineAnnotationObjects['objects'] = Object.assign({}, ...pages.map((page) => page.annotations.objects))
  const renewed = renewIds(records, stored)
  const views: Rect[] = []
  for (const { index, view } of pages) views[index] = view
  const byId = Object.fromEntries(renewed.map((record) => [record.id, record]))
  const { objects } = toEngineAnnotationObjects({ objects: byId }, views)
  for (const { id, color, modificationDate } of renewed) {
    const [written, before] = [getDictionary(objects, id), getDictionary(stored, id)]
    if (!written || !before) continue
    // Where the file gives no colour nothing is to be stroked, so the default colour is for new annotations only.
    if (!color) delete written.C
    // Dates stay as they stand in the file, or go on missing. Only a change of the mark gives it a new one.
    written.CreationDate = before.CreationDate
    if (modificationDate === readModificationDate(before)) written.M = before.M
  }

  const read = (id: string) => getDictionary(objects, id) ?? getDictionary(stored, id)
  const isDeleted = (id: string) => replacedIds.has(id) && !(id in byId)

  /**
   * What the thread of a note is about: a mark, though that may be grouped with another, whose thread is not its own.
   * In some files two notes answer each other.
   */
  function subjectOf(id: string): string {
    const thread = new Set([id])
    for (const each of thread) {
      const { Subtype, IRT, F } = read(each) ?? {}
      const answered = Subtype?.data === 'Text' ? IRT?.data?.ref_id : undefined
      if (answered === undefined || thread.has(answered)) return each
      // A hidden note tells what became of the very comment that it answers.
      if ((F?.data ?? 0) & HIDDEN && isDeleted(answered)) return answered
      thread.add(answered)
    }
    return id
  }

  const isInDeletedThread = (id: string) => read(id)?.Subtype?.data === 'Text' && isDeleted(subjectOf(id))

  /**
   * With a deleted annotation go its popup and its thread, whether the viewer has read them or not: the file would keep the
   * comment for as long as one of them refers to it.
   */
  function isLeftBehind(id: string): boolean {
    const { Subtype, Parent } = read(id) ?? {}
    const owner = Subtype?.data === 'Popup' ? Parent?.data?.ref_id : undefined
    return owner === undefined ? isInDeletedThread(id) : isDeleted(owner) || isInDeletedThread(owner)
  }

  /** Somebody's answer to a deleted answer stays, and answers what the thread is about. */
  function answerSubject(id: string) {
    const { Subtype, IRT } = read(id) ?? {}
    if (Subtype?.data !== 'Text' || !IRT?.data || !isDeleted(IRT.data.ref_id)) return
    objects[id] = { ...read(id), IRT: { ...IRT, data: { ref_id: subjectOf(id) } } }
  }

  for (const { index, annotations } of pages) {
    const isKept = (id: string) => !replacedIds.has(id) && !(id in byId) && !isLeftBehind(id)
    const page = createPageRecord(index)
    const before = Object.values(annotations.objects).find((entry): entry is EnginePageRecord => entry.Type === 'Page')
    for (const list of ['Annots', 'qel_annots'] as const) {
      page[list] = before?.[list].filter(isKept) ?? []
      for (const id of page[list]) objects[id] = annotations.objects[id]
    }
    for (const { id, annotationType, pageNumber } of renewed) {
      if (pageNumber === index + 1 && !isLeftBehind(id))
        page[isTableType(annotationType) ? 'qel_annots' : 'Annots'].push(id)
    }
    for (const id of page.Annots) answerSubject(id)
    objects[page.pageId] = page
  }
  return { objects }
}

/**
 * New annotations get new ids. Those of the file keep theirs: under another the engine would make them anew, a stamp
 * without its picture and a link without its target.
 */
function renewIds(records: readonly AnnotationData[], stored: object): AnnotationData[] {
  const added = records.filter(({ id }) => !(id in stored))
  const newIds = new Map(added.map(({ id, annotationType }) => [id, generateAnnotationId(annotationType)]))
  const renew = (id: string) => newIds.get(id) ?? id
  return records.map(({ id, popupId, parentId, inReplyTo, ...rest }) => ({
    ...rest,
    id: renew(id),
    popupId: popupId && renew(popupId),
    parentId: parentId && renew(parentId),
    inReplyTo: inReplyTo && renew(inReplyTo),
  }))
}
