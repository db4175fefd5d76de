import type { AnnotationElement } from '@viewer/index'
import type { CompareId, DiffId, Rect, Side } from '@/session/protocol/DiffRecord'
import type { DiffBox } from '@/store/formatDiff'
import type { IdentifiedBlock } from '../identification/IdentifiedBlock'

/** What a mark carries along for its buttons and for hovering. */
export interface MarkData extends DiffBox {
  compareId?: CompareId
  diffId?: DiffId
  /** For a block: its side, and the outlines of the difference's boxes there. */
  side?: Side
  diffBox?: readonly Rect[]
  isAlwaysShowControlBar?: boolean
  /** The classes of the buttons that stay in sight while the pointer is elsewhere. */
  operaionsFixed?: readonly string[]
  /** For a box: the blocks that take the focus with it. */
  blocksRelated?: readonly string[]
}

/** One mark for a viewer to draw. Its `type` is a registered custom type; its page counts from 1. */
export interface PageAnnotation extends IdentifiedBlock {
  id: string
  data?: MarkData
}

/** By page, counted from 0. */
export type PageAnnotations = Readonly<Partial<Record<number, readonly PageAnnotation[]>>>

/** A mark as it is drawn. */
export type Mark = AnnotationElement & { customData?: MarkData }
