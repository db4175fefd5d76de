import type { DiffId } from '@/session/protocol/DiffRecord'
import type { DiffBox } from '../formatDiff'

/** One pair of lines of the difference list: a part of a difference, with its texts. */
export interface UnitDiff {
  leftText: string | null
  rightText: string | null
  /** The texts are reduced to their changed parts. */
  isChangedTextOnly?: boolean
  showLeftLine?: boolean
  showRightLine?: boolean
  /** In older results: the box that it stands for. */
  id?: string
  leftAnnot?: DiffBox[]
  rightAnnot?: DiffBox[]
  isMiniDiff?: boolean
  parentDiffId?: DiffId
  subFileNum?: number
}
