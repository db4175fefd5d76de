import type { AnalysisRecord } from '@/session/protocol/AnalysisRecord'
import type { MultiDiffRecord, SubDiffKey, SubDiffRecord } from '@/session/protocol/MultiDiffRecord'
import type { DiffTypeDetail } from '../differenceTypes'
import type { DiffBox, SideBoxes } from './DiffItem'

export type SubFileIds = Partial<Record<SubDiffKey, number | null>>

/** A sub-document's part of a difference, with its boxes ready to be drawn. */
export interface SubDiff extends SubDiffRecord, Partial<Omit<SideBoxes, 'leftFirstBox'>> {
  leftFirstBox?: DiffBox | Place | null
  leftFillingBoxes?: DiffBox[]
  rightFillingBoxes?: DiffBox[]
  /** For a check of the main document only. */
  reason?: string
  from?: string
}

export type Place = Pick<DiffBox, 'page' | 'outline'>

/** A one-to-many difference or a check of the main document, ready to be drawn. */
export interface MultiDiffItem extends MultiDiffRecord<SubDiff> {
  /** Where it stands in the main document. */
  leftFirstBox: Place | null
  diffType: DiffTypeDetail
  /** For a check: the finding it was made from. */
  originData?: AnalysisItem
}

export interface AnalysisItem extends AnalysisRecord {
  id: string
  type: string
}
