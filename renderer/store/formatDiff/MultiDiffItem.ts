import type { DiffTypeDetail } from '../differenceTypes'
import type { DiffBox, SideBoxes } from './DiffItem'
import type { DiffId, PageRectMap, Rect, SideRectMaps } from './DiffRecord'

export const SUB_DIFF_KEYS = ['sub1_diffs', 'sub2_diffs', 'sub3_diffs'] as const
export type SubDiffKey = (typeof SUB_DIFF_KEYS)[number]
export type SubFileIds = Partial<Record<SubDiffKey, number | null>>

/** How one sub-document ("right") differs from the main document ("left"); empty when it does not. */
export interface SubDiff extends SideRectMaps, Partial<Omit<SideBoxes, 'leftFirstBox'>> {
  type?: string
  filling_boxes?: { left?: PageRectMap | null; right?: PageRectMap | null; type: string }[]
  words_count?: number
  leftFirstBox?: DiffBox | Place | null
  leftFillingBoxes?: DiffBox[]
  rightFillingBoxes?: DiffBox[]
  /** Of a check of the main document. */
  reason?: string
  from?: string
}

export type Place = Pick<DiffBox, 'page' | 'outline'>

/** One difference between a main document and up to three others, as the server sends it. */
export interface MultiDiffRecord extends Partial<Record<SubDiffKey, SubDiff | null>> {
  id: DiffId
  /** "insert", "delete" or "change" once the kind is known. */
  type: string
  types?: string[]
  left_box_key?: [page: number, rects: Rect[]][] | null
  left_outline_key?: [page: number, rects: Rect[]][] | null
}

/** A one-to-many difference or a check of the main document, ready to be drawn. */
export interface MultiDiffItem extends MultiDiffRecord {
  /** Where it stands in the main document. */
  leftFirstBox: Place | null
  diffType: DiffTypeDetail
  /** Of a check: the finding it was made from. */
  originData?: AnalysisItem
}

/** One finding of the checks of the main document, as the server sends it. */
export interface AnalysisRecord {
  analys_id?: number
  task_type: string
  reason?: string
  /** The checking source. */
  from?: string
  code?: number
  /** By bare page number. */
  outlines?: PageRectMap | null
  /** The checked text; the offending span runs from `start` up to `end`. */
  text?: string
  start?: number
  end?: number
}

export interface AnalysisItem extends AnalysisRecord {
  id: string
  type: string
}
