/*
 * Turns one engine dictionary into the plain record that the viewer works with. toAnnotationData
 * gathers the simple fields itself and spreads in the results of the readers for geometry, thread,
 * link and table grid. Entries that the viewer does not interpret are then copied over in the
 * engine's form, and empty fields are removed last. The object map serves just to look up the
 * parent, so the dictionary can be converted without its neighbours.
 */
import type { EngineAnnotationObjects } from '@engine/EngineAnnotationObjects'
import type { AnnotationBorder, AnnotationData } from '../annotationRecords'
import { createValidAbsoluteUrl } from '../library/pdfLibrary'
import { AnnotationType, BorderStyle, isAnnotationTypeName, type Rect, removeEmptyFields } from '../viewerUtils'
import { type AnnotationDictionary, PASSED_THROUGH_KEYS } from './AnnotationDictionary'
import {
  fromEngineColor,
  fromEngineInkList,
  fromEngineLineCoordinates,
  fromEngineNumbers,
  fromEngineQuadPoints,
  fromEngineVertices,
  fromPdfDateString,
} from './fromEngine'
import { fromTableGridText } from './tableGridText'

type EngineObjects = EngineAnnotationObjects['objects']

const KEPT_KEYS = [...PASSED_THROUGH_KEYS, 'A', 'LL', 'LLE', 'LLO'] as const
/**
 * A style outside this list, or none at all, is read as S, the solid border.
 */
const BORDER_LETTERS = ['S', 'D', 'B', 'I', 'U'] as const

/** The dictionary under `key`, or nothing for a page record or a key that the map lacks. */
export function getDictionary(objects: EngineObjects, key?: string): AnnotationDictionary | undefined {
  const entry: unknown = key && objects[key]
  return isDictionary(entry) ? entry : undefined
}

function isDictionary(entry: unknown): entry is AnnotationDictionary {
  // Page records carry no Subtype, which is what tells the two kinds of entry apart.
  return typeof entry === 'object' && entry !== null && 'Subtype' in entry
}

/** `view` is the page's view box; `objects` is the whole map, in which the parent is looked up. */
export function toAnnotationData(
  dictionary: AnnotationDictionary,
  pageNumber: number,
  view: Readonly<Rect>,
  objects: EngineObjects,
): AnnotationData {
  const subtype = dictionary.Subtype?.data
  // The order of the spreads counts: for an Ink without InkList, readGeometry yields inkLists as
  // undefined, and the following spread replaces that with an empty list. An unknown subtype gives
  // the type Null but is kept as text.
  const record: AnnotationData = {
    id: String(dictionary.ID),
    annotationType: isAnnotationTypeName(subtype) ? AnnotationType[subtype] : AnnotationType.Null,
    subtype,
    pageNumber,
    annotationFlags: dictionary.F?.data,
    modificationDate: readModificationDate(dictionary),
    creationDate: fromPdfDateString(dictionary.CreationDate?.data),
    titleObj: { str: dictionary.T?.data ?? '', dir: 'ltr' },
    contentsObj: { str: dictionary.Contents?.data ?? '', dir: 'ltr' },
    name: dictionary.Name?.data,
    subj: dictionary.Subj?.data,
    color: fromEngineColor(dictionary.C?.data),
    borderStyle: readBorder(dictionary),
    hasAppearance: Boolean(dictionary.AP?.data),
    ...readGeometry(dictionary, view),
    ...(subtype === 'Ink' && !dictionary.InkList?.data && { inkLists: '[]' }),
    ...readThread(dictionary, objects),
    ...readLink(dictionary),
    ...(dictionary.QELGrid?.data && fromTableGridText(dictionary.QELGrid.data)),
  }
  for (const key of KEPT_KEYS) record[key] = dictionary[key]
  removeEmptyFields(record)
  return record
}

/** An annotation that has never been changed need not have a date for that. */
export function readModificationDate({ M, CreationDate }: AnnotationDictionary): number | undefined {
  // The || passes on to CreationDate when M is falsy, but an M that cannot be parsed still wins
  // and gives undefined.
  return fromPdfDateString(M?.data || CreationDate?.data)
}

/**
 * Without BS the width is 0, unlike the 1 that toDictionary writes for a record without a border.
 */
function readBorder({ BS }: AnnotationDictionary): AnnotationBorder {
  const { W, D, S } = BS?.data ?? {}
  return {
    width: W?.data ?? 0,
    dashArray: fromEngineNumbers(D?.data),
    horizontalCornerRadius: 0,
    verticalCornerRadius: 0,
    style: BorderStyle[BORDER_LETTERS.find((letter) => letter === S?.data) ?? 'S'],
  }
}

/**
 * Absent entries stay undefined so that they can be removed later; Rect alone is read as zeros,
 * since a record must have one. With a view height of 792, the stored corners 10, 772, 30, 752
 * become 10, 20, 30, 40.
 */
function readGeometry({ Rect, QuadPoints, L, InkList, LE, Vertices }: AnnotationDictionary, view: Readonly<Rect>) {
  const endings = LE?.data
  return {
    rect: fromEngineLineCoordinates(Rect?.data ?? [], view),
    quadPoints: QuadPoints?.data && fromEngineQuadPoints(QuadPoints.data, view),
    lineCoordinates: L?.data && fromEngineLineCoordinates(L.data, view),
    inkLists: InkList?.data && fromEngineInkList(InkList.data, view),
    lineEndpoints: endings && [endings[0]?.data ?? 'None', endings[1]?.data ?? 'None'],
    vertices: Vertices?.data && fromEngineVertices(Vertices.data, view),
  } satisfies Partial<AnnotationData>
}

/**
 * The dictionary holds just the parent's key, so parentType has to come from the map and stays
 * undefined if the parent is not there. A reply without RT counts as R.
 */
function readThread({ Popup, Parent, IRT, RT }: AnnotationDictionary, objects: EngineObjects) {
  const parentId = Parent?.data?.ref_id
  return {
    popupId: Popup?.data?.ref_id,
    hasPopup: Popup && true,
    parentId,
    parentType: getDictionary(objects, parentId)?.Subtype?.data,
    inReplyTo: IRT?.data?.ref_id,
    replyType: IRT && (RT?.data ?? 'R'),
  }
}

function readLink({ A }: AnnotationDictionary) {
  const unsafeUrl = A?.data?.S?.data === 'URI' ? A.data.URI?.data : undefined
  if (!unsafeUrl) return undefined
  const url = createValidAbsoluteUrl(unsafeUrl, undefined, { addDefaultProtocol: true, tryConvertEncoding: true })
  return { unsafeUrl, url: url?.href }
}
