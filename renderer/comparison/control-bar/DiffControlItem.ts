import type { DiffId } from '@/session/protocol/DiffRecord'
import type { HtmlDiffItem } from '@/store/formatDiff'
import type { ListedDiff } from '../ShownDiff'

/** A difference of any kind of result. */
export type StripDiff = ListedDiff | HtmlDiffItem

/** Counted from 1; a dash where the side has no box. */
type PageNumber = number | '-'

export interface PageNumbers {
  leftPageNumber: PageNumber
  rightPageNumber: PageNumber
}

/** How one sub-file of a one-to-many result takes part in a difference. */
export interface SubFileIconInfo extends PageNumbers {
  type: string
  text: string
  words_count?: number
  subFileNum: number
}

/** One icon of the strip. */
export interface DiffControlItem extends Partial<PageNumbers> {
  id: DiffId
  /** The place of its difference in the list. Differences without an icon count too. */
  index: number
  diffType: { type: string; text?: string }
  classList: string[]
  /** CSS pixels from the top of the strip's content. */
  top: number
  /** The same for its marks. */
  markTop: number
  /** In per cent, ready to show. */
  ratio?: string
  words_count?: number | null
  /** By sub-file number. */
  rightDiffFiles?: Partial<Record<number, SubFileIconInfo>>
}
