/** [x0, y0, x1, y1] in points, origin top left, of the page as the document shows it: before the viewer turns it. */
export type Rect = [number, number, number, number]

/** Rectangles by page. A key is "page3" or "3"; pages count from 0. */
export type PageRectMap = Record<string, Rect[]>

/** A number as the server sends it; text once it carries its comparison's prefix. */
export type DiffId = number | string

/** A comparison's number or, in addresses, its uuid. */
export type CompareId = number | string

export type Side = 'left' | 'right'

/** The rectangles of a difference. "left" is the first document, "right" the second. */
export interface SideRectMaps {
  /** The changed text. */
  left_box?: PageRectMap | null
  right_box?: PageRectMap | null
  /** Look-alike characters. */
  left_similar_boxes?: PageRectMap | null
  right_similar_boxes?: PageRectMap | null
  /** The enclosing paragraphs, tables or cells. */
  left_outline?: PageRectMap | null
  right_outline?: PageRectMap | null
}

/** A place in a document that the server rendered as HTML. */
export interface HtmlDiffNode {
  /** The value of the node's attribute `data-zqdid`. */
  node_id: string | number
  /** Character offsets within the node's text. */
  highlights?: [start: number, end: number][]
  after?: boolean
}

export type ContextPiece = [text: string, outline: Rect, page?: number]

/** One difference of two documents, as the server sends it. */
export interface DiffRecord extends SideRectMaps {
  id: DiffId
  type: string
  sub_diff_type?: string | null
  /** The comparison it comes from, where the differences of several stand in one list. */
  cmp_id?: CompareId | null
  /** The file on the right, where that is not the comparison's second file. */
  sub_file_id?: number | null
  /** The places of a side that is rendered as HTML. */
  left?: HtmlDiffNode[]
  right?: HtmlDiffNode[]
  after?: boolean
  /** Older results carry their texts inline. */
  left_context?: ContextPiece[]
  right_context?: ContextPiece[]

  // repeat check
  words_count?: number | null
  ratio?: number | null
  /** The document elements that the point covers. */
  left_idxes?: number[]
  right_idxes?: number[]
}

/** Per side: which pages are scans read by OCR. May end a list of differences. */
export interface OcrElement {
  left_ocr: Record<string, boolean>
  right_ocr: Record<string, boolean>
}

export type DiffListElement = DiffRecord | OcrElement

/** The differences of one comparison: the list itself, or the list with the server's counts. */
export type DiffData =
  DiffListElement[] | { result: DiffListElement[]; total_diff?: number; detail_diff_count?: Record<string, number> }

export function isDiffRecord(element: DiffListElement): element is DiffRecord {
  return 'type' in element && Boolean(element.type)
}

export function isOcrElement(element: DiffListElement): element is OcrElement {
  return 'left_ocr' in element && 'right_ocr' in element
}
