import { change, clone, type Doc, getConflicts, init } from '@automerge/automerge'
import type { EnginePageRecord } from '@engine/EngineAnnotationObjects'
import { createPageRecord } from '@viewer/application/exportPdf/CollaborationObjects'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType, isTableType } from '@viewer/core/viewerUtils'
import { maxBy } from 'lodash-es'

export type CollabPageRecord = EnginePageRecord

/**
 * Under an annotation's id, its record as JSON text once some peer has made or changed it. Under "page_" and an index,
 * the list of that page's annotations, which tells the peers which of the file's own are still there.
 */
export type SharedObjects = Record<string, string | CollabPageRecord>

export type SharedDocument = Doc<{ objects: SharedObjects }>

/** The author of the first change. Peers that differ in it cannot work together. */
const FOUNDING_ACTOR = '0'.repeat(32)

const UNSHARED_KINDS: readonly number[] = [AnnotationType.SelectText, AnnotationType.TextDiff]

/** Every document begins with the very same change. Were each peer to create `objects`, only one map would survive. */
export function createSharedDocument(actor: string): SharedDocument {
  const founded = change(init<{ objects: SharedObjects }>({ actor: FOUNDING_ACTOR }), { time: 0 }, (draft) => {
    draft.objects = {}
  })
  return clone(founded, { actor })
}

/** What a host puts on the pages of its own viewer is neither told to the others nor missed by them. */
export function isShareable({ customType, markId, identification, annotationType }: AnnotationData): boolean {
  const isOfHost = customType || markId !== undefined || identification
  return !isOfHost && !UNSHARED_KINDS.includes(annotationType)
}

export function toPageKey(pageNumber: number): string {
  return createPageRecord(pageNumber - 1).pageId
}

export function isListed({ Annots, qel_annots }: CollabPageRecord, id: string): boolean {
  return Annots.includes(id) || qel_annots.includes(id)
}

export function addToPageRecord(record: CollabPageRecord, { id, annotationType }: AnnotationData): void {
  const list = isTableType(annotationType) ? record.qel_annots : record.Annots
  if (!list.includes(id)) list.push(id)
}

/** Two peers may have listed the same id at the same time. */
export function removeFromPageRecord({ Annots, qel_annots }: CollabPageRecord, id: string): void {
  for (const list of [Annots, qel_annots]) {
    for (let at = list.indexOf(id); at >= 0; at = list.indexOf(id)) list.splice(at, 1)
  }
}

/** Whether peers have written a key without knowing of each other. The map then shows only one of their values. */
export function isContested(objects: SharedObjects, key: string): boolean {
  return getConflicts(objects, key) !== undefined
}

/**
 * An annotation as all peers together left it. Of the records that they made at the same time, the one with the newest
 * comment counts: whoever answers or moves an annotation writes its comment again as it was, date included.
 */
export function readRecord(objects: SharedObjects, key: string): AnnotationData | undefined {
  const shown = objects[key]
  if (typeof shown !== 'string') return undefined
  const rivals = Object.values<unknown>(getConflicts(objects, key) ?? {}).filter((value) => typeof value === 'string')
  const records = [shown, ...rivals].map((text): AnnotationData => JSON.parse(text))
  return maxBy(records, ({ modificationDate }) => modificationDate ?? 0)
}

/**
 * A page's list as all peers together left it. Of the records that they made at the same time, any can add an
 * annotation that has its own entry, and any can take one of the file's away.
 */
export function readPageRecord(objects: SharedObjects, key: string): CollabPageRecord | undefined {
  const shown = objects[key]
  if (!isPageRecord(shown)) return undefined
  const rivals = Object.values<unknown>(getConflicts(objects, key) ?? { shown }).filter(isPageRecord)
  const join = (list: 'Annots' | 'qel_annots') =>
    [...new Set(rivals.flatMap((rival) => rival[list]))].filter(
      (id) => id in objects || rivals.every((rival) => isListed(rival, id)),
    )
  return { ...createPageRecord(shown.page), Annots: join('Annots'), qel_annots: join('qel_annots') }
}

export function isPageRecord(value: unknown): value is CollabPageRecord {
  return typeof value === 'object' && value !== null && 'Type' in value && value.Type === 'Page'
}
