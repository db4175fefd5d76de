import {
  AnnotationType,
  BorderStyle,
  type Dataset,
  type DatasetPair,
  DEFAULT_ANNOTATION_COLOR,
  generateAnnotationId,
  type Point,
  type Rect,
  type XYPoint,
} from '../viewerUtils'

/** Red, green and blue from 0 to 255; an optional fourth number is the opacity, from 0 to 1. */
export type AnnotationColor = number[]

/** The corners of one run of text: top left, top right, bottom left, bottom right. */
export type Quadrilateral = XYPoint[]

export type InkStroke = XYPoint[]

export interface DirectedText {
  str: string
  dir: string
}

export interface AnnotationBorder {
  /** In points. */
  width?: number
  style?: BorderStyle
  /** Used only with the dashed style. */
  dashArray?: number[]
  horizontalCornerRadius?: number
  verticalCornerRadius?: number
}

export type DatasetValue = string | number | boolean | null | undefined
export type DatasetEntry = DatasetPair<DatasetValue>
export type AnnotationDataset = Dataset<DatasetValue>

/** What the constructor of every record takes. */
export interface AnnotationFields {
  rect: Rect
  pageNumber: number
  titleObj?: DirectedText
  contentsObj?: DirectedText
  authorID?: string
}

export function solidBorder(width: number): AnnotationBorder {
  return { width, style: BorderStyle.S, dashArray: [] }
}

/**
 * The record of one annotation: plain data that survives JSON. All geometry is in points of the
 * unrotated page, origin top left, y down.
 *
 * The classes only fix the id and the defaults. Any object with these fields is a record too, and
 * keeps the further keys that its maker put into it; that is why nearly every field is optional.
 */
export class AnnotationData {
  annotationFlags?: number = 0
  /** Milliseconds since 1970. */
  modificationDate?: number = Date.now()
  /** The marks of a container have it as text. */
  creationDate?: number | string = Date.now()
  color?: AnnotationColor = [...DEFAULT_ANNOTATION_COLOR]
  borderStyle?: AnnotationBorder = solidBorder(2)
  id: string
  /** For a custom type, the kind it was registered under. */
  annotationType: AnnotationType
  /** The name of `annotationType`. */
  subtype?: string
  /** Records read from a document keep their corners as stored, so y1 may exceed y2. */
  rect: Rect
  /** Counted from 1. */
  pageNumber: number
  customType?: string
  /** The author's display name. */
  titleObj?: DirectedText
  /** The comment. */
  contentsObj?: DirectedText
  /** Only this author may change the annotation; anyone may when it is empty. */
  authorID?: string

  declare subj?: string
  declare tags?: string[]
  declare classNames?: string[]
  declare dataset?: AnnotationDataset
  /** Shown only: no popup, no resizing, no collaboration, and free to leave the page. */
  declare identification?: boolean

  // Comment threads. All parts of an annotation that spans pages share one `popupId`.
  declare popupId?: string
  declare parentId?: string
  declare parentRect?: Rect
  declare parentType?: string
  declare inReplyTo?: string
  declare replyType?: string
  declare replyIds?: string[]
  /** Added for the view of a thread, and stored with a text that was written there. */
  declare avatar?: string
  declare editable?: boolean

  // Text notes
  declare name?: string
  declare state?: string | null
  declare stateModel?: string | null

  // Highlight, Underline, StrikeOut
  declare quadPoints?: Quadrilateral[]

  // Line: start, then end
  declare lineCoordinates?: Rect
  declare lineEndpoints?: [start: string, end: string]

  /** Ink: the strokes as JSON text. An update may also give the list itself. */
  declare inkLists?: string | InkStroke[]

  // Polygon, PolyLine
  declare vertices?: Point[]

  // Link: the validated absolute address, and the address as the document stores it
  declare url?: string
  declare unsafeUrl?: string

  // Table: offsets of the inner lines from the top and the left edge; groups of merged cells
  declare hLines?: number[]
  declare vLines?: number[]
  declare spanCellData?: [row: number, column: number][][]

  // TextDiff
  declare diffTextList?: [before: string, after: string]
  declare indexes?: [first: number, last: number]
  declare markedId?: string
  declare rects?: Rect[]

  // The mark of a container that this is one box of
  declare markId?: number | string
  declare docId?: number | string

  // Read from a document. The upper-case entries are the engine's own values, kept for the export.
  declare hasAppearance?: boolean
  declare hasPopup?: boolean
  declare A?: unknown
  declare AP?: unknown
  declare CA?: unknown
  declare RC?: unknown
  declare HideInf?: unknown
  declare NM?: unknown
  declare P?: unknown
  declare LL?: unknown
  declare LLE?: unknown
  declare LLO?: unknown
  declare HighDpi?: unknown

  constructor(fields: AnnotationFields, annotationType: AnnotationType, customType?: string) {
    this.id = generateAnnotationId(annotationType)
    this.annotationType = annotationType
    this.subtype = AnnotationType[annotationType]
    this.rect = fields.rect
    this.pageNumber = fields.pageNumber
    this.customType = customType
    this.titleObj = fields.titleObj
    this.contentsObj = fields.contentsObj
    this.authorID = fields.authorID ?? ''
  }
}
