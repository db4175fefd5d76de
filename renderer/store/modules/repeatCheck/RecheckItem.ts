import type { Side } from '@/session/protocol/DiffRecord'
import type { RecheckFinding } from '@/session/protocol/RecheckFinding'
import type { DiffItem } from '@/store/formatDiff'

/** A finding formatted like a difference of the type "recheck". */
export interface RecheckItem extends Omit<RecheckFinding, 'id'>, DiffItem {
  /** The finding's kind. */
  customType: string
  /** Only for the bidders' relations. */
  seat?: Side
}

export interface RecheckGroup {
  data: { consistent: RecheckItem[]; inconsistent: RecheckItem[] }
  title: string
  /** A kind or, for the group of all findings, the list of kinds. */
  type: string | readonly string[]
}

/** The one list of one group that the review panel shows. */
export interface ActiveRecheckData extends Pick<RecheckGroup, 'title' | 'type'> {
  data: RecheckItem[]
  isConsistent: boolean
  count: number
}

/** The finding shown in the single-document view of the bidders' relations. */
export interface OnlyLeftPdfAnnotationInfo {
  /** The side whose document is shown. */
  pdfSeat: Side
  /** The side whose rectangles are drawn. */
  annotationSeat: Side
  /** Absent while no finding is picked. */
  data?: RecheckItem
}

declare module '@/base/EventBus' {
  interface PageEvents {
    /** The review panel asks for this finding to be shown on both documents. */
    'change-custom-annotation': [item?: RecheckItem]
  }
}
