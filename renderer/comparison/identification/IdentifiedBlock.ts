import type { GridCell, Point, Rect } from '@viewer/core/viewerUtils'

/**
 * Something to mark on a page: a recognised element, or the box of a difference. Geometry is in points of the page as
 * an unrotated viewer shows it, origin top left.
 */
export interface IdentifiedBlock<Data = unknown> {
  id?: string | null
  /** Stands in for a missing `id`. */
  uuid?: string | null
  /** A custom type that the viewer has been given. */
  type: string
  /** Counted from 1. */
  pageNumber: number
  outline: Readonly<Rect>
  /** For a table: the distances of its inner lines from its left and from its top edge, rising. */
  grid?: { columns?: readonly number[]; cols?: readonly number[]; rows: readonly number[] } | null
  /** For a table: the groups of merged cells, each beginning with the cell that stands for it. */
  merged?: GridCell[][] | null
  vertices?: Point[] | null
  /** The line through the vertices stays open. */
  isPolyline?: boolean
  /** The host's own. */
  data?: Data
}
