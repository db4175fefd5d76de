/*
 * Converts the viewer's map of records into the engine's map of dictionaries, the reverse of
 * toAnnotationData. Page records pass through as they are; annotation records are parsed if they
 * are JSON text, then rebuilt in PDF space with the view box of their page. Small helpers wrap
 * plain values in the tagged form that the engine uses. Entries without a value are removed at the
 * end, so a dictionary can be built in one piece first.
 */
import type { EngineAnnotationObjects, EnginePageRecord, EngineValue } from '@engine/EngineAnnotationObjects'
import { type AnnotationData, readInkLists } from '../annotationRecords'
import {
  AnnotationType,
  BorderStyle,
  DEFAULT_ANNOTATION_COLOR,
  flipRectY,
  type Rect,
  removeEmptyFields,
  toEngineInkList,
  toEngineLineCoordinates,
  toEngineNumber,
  toEngineQuadPoints,
  toEngineVertices,
  toPdfDateString,
} from '../viewerUtils'
import { type AnnotationDictionary, PASSED_THROUGH_KEYS } from './AnnotationDictionary'
import { toTableGridText } from './tableGridText'

/** Page records under keys that begin with "page"; annotation records, or their JSON text, under any other. */
export interface ViewerAnnotationObjects {
  objects: Record<string, EnginePageRecord | AnnotationData | string>
}

/**
 * A missing text or name gets a default value here, whereas reference and date below give
 * undefined, which drops the entry.
 */
const text = (data = '') => ({ _type: 3, data })
const name = (data = '') => ({ _type: 4, data })
const array = <Item>(data?: Item[]) => ({ _type: 5, data })
const numbers = (values: readonly number[]) => array(values.map(toEngineNumber))
const reference = (id?: string) => (id ? { _type: 9, data: { ref_id: id } } : undefined)
/**
 * A creation date may be text, which is why both forms are taken. Time 0 counts as no date.
 */
const date = (time?: number | string) => (time ? text(toPdfDateString(new Date(time))) : undefined)

/** `views` holds, by page index, the view boxes of the pages that have annotations. */
export function toEngineAnnotationObjects(
  { objects }: ViewerAnnotationObjects,
  views: readonly Readonly<Rect>[],
): EngineAnnotationObjects {
  const converted: EngineAnnotationObjects['objects'] = {}
  for (const [key, entry] of Object.entries(objects)) {
    if (isPageRecord(key, entry)) {
      converted[key] = entry
      continue
    }
    const record: AnnotationData = typeof entry === 'string' ? JSON.parse(entry) : entry
    // The key changes to the record's id, because Annots lists and the Popup, Parent and IRT
    // references find dictionaries by id. pageNumber counts from 1 and views from 0.
    converted[record.id] = toDictionary(record, views[record.pageNumber - 1])
  }
  return { objects: converted }
}

/**
 * The key alone decides, and _entry is there for the type predicate. An annotation stored under a
 * key like page_note would pass through unconverted.
 */
function isPageRecord(key: string, _entry: unknown): _entry is EnginePageRecord {
  return key.startsWith('page')
}

function isEngineValue(value: unknown): value is EngineValue {
  return typeof value === 'object' && value !== null && '_type' in value
}

function toDictionary(record: AnnotationData, view: Readonly<Rect>): AnnotationDictionary {
  const { width = 1, dashArray = [], style } = record.borderStyle ?? {}
  // The record's own subtype goes before the name of its type, so a kind that the enum lacks is
  // written back under its name. RT is written only together with IRT.
  const dictionary: AnnotationDictionary = {
    generationID: 0,
    Type: name('Annot'),
    ID: record.id,
    Rect: numbers(flipRectY(record.rect, view)),
    Subtype: name(record.subtype ?? AnnotationType[record.annotationType]),
    F: toEngineNumber(record.annotationFlags ?? 0),
    M: date(record.modificationDate),
    CreationDate: date(record.creationDate),
    T: text(record.titleObj?.str),
    Contents: text(record.contentsObj?.str),
    Popup: reference(record.popupId),
    BS: {
      _type: 6,
      data: { W: toEngineNumber(width), D: numbers(dashArray), S: name(BorderStyle[style ?? BorderStyle.S]) },
    },
    Parent: reference(record.parentId),
    IRT: reference(record.inReplyTo),
    RT: record.inReplyTo ? name(record.replyType ?? 'R') : undefined,
    Name: name(record.name),
    Subj: record.subj ? text(record.subj) : undefined,
    // a fourth number would be the record's opacity, but a PDF reader would take the four for CMYK
    C: numbers((record.color ?? DEFAULT_ANNOTATION_COLOR).slice(0, 3).map((value) => value / 255)),
    QuadPoints: record.quadPoints && array(toEngineQuadPoints(record.quadPoints, view)),
    L: record.lineCoordinates && array(toEngineLineCoordinates(record.lineCoordinates, view)),
    InkList: record.inkLists ? array(toEngineInkList(readInkLists(record), view)) : undefined,
    LE: record.lineEndpoints && array(record.lineEndpoints.map((ending) => name(ending))),
    Vertices: record.vertices && array(toEngineVertices(record.vertices, view)),
    QELGrid: record.annotationType === AnnotationType.Table ? text(toTableGridText(record)) : undefined,
  }
  // These values were kept in the engine's form when the record was read. Anything without a
  // _type, such as a plain number, is skipped because the engine could not tell its kind.
  for (const key of PASSED_THROUGH_KEYS) {
    const value = record[key]
    if (isEngineValue(value)) dictionary[key] = value
  }
  // This must follow the loop, so that an opacity in the colour replaces a CA copied there: [255,
  // 0, 0, 0.5] gives CA 0.5. A colour of three numbers leaves the copied CA alone, and comparing
  // with undefined lets opacity 0 through.
  const opacity = record.color?.at(3)
  if (opacity !== undefined) dictionary.CA = toEngineNumber(opacity)
  removeEmptyFields(dictionary)
  return dictionary
}
