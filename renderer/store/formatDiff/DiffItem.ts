import type { DiffRecord, Rect } from '@/session/protocol/DiffRecord'
import type { DiffTypeDetail, TypedRecord } from '../differenceTypes'

/** One rectangle of a difference. */
export interface DiffBox {
  /** New on every formatting; the viewer uses it as the annotation's id. */
  id: string
  /** Counted from 0. */
  page: number
  outline: Rect
  fileId?: number | null
  /** The difference's type, "similar" for a look-alike character, or a filling's type. */
  type: string
}

/** What is drawn of a difference in both documents. A side shown as HTML has none of it. */
export interface SideBoxes {
  /** The changed text, followed by its look-alike characters. */
  leftBoxes: DiffBox[]
  rightBoxes: DiffBox[]
  /** The enclosing paragraphs, tables or cells. */
  leftBlocks: DiffBox[]
  rightBlocks: DiffBox[]
  /** The first box, else the first block. */
  leftFirstBox: DiffBox | null
  rightFirstBox: DiffBox | null
}

/** A difference of two documents, ready to be drawn. Stored items are frozen. */
export interface DiffItem extends DiffRecord, TypedRecord, SideBoxes {
  diffType: DiffTypeDetail
}

/** A difference of two HTML documents. It keeps its sub-type; `diffType` is that of its filter type. */
export interface HtmlDiffItem extends DiffRecord, TypedRecord {
  diffType: DiffTypeDetail
}
