import type { DiffId, PageRectMap, Rect, SideRectMaps } from './DiffRecord'

export const SUB_DIFF_KEYS = ['sub1_diffs', 'sub2_diffs', 'sub3_diffs'] as const
export type SubDiffKey = (typeof SUB_DIFF_KEYS)[number]

/** How one sub-document ("right") differs from the main document ("left"); empty when it does not. */
export interface SubDiffRecord extends SideRectMaps {
  type?: string
  filling_boxes?: { left?: PageRectMap | null; right?: PageRectMap | null; type: string }[]
  words_count?: number
}

/** One difference between a main document and up to three others, as the server sends it. */
export interface MultiDiffRecord<Sub = SubDiffRecord> extends Partial<Record<SubDiffKey, Sub | null>> {
  id: DiffId
  /** "insert", "delete" or "change" once the kind is known. */
  type: string
  types?: string[]
  left_box_key?: [page: number, rects: Rect[]][] | null
  left_outline_key?: [page: number, rects: Rect[]][] | null
}
