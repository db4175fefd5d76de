import type { DiffId, DiffItem, PageRectMap, Side } from '@/store/formatDiff'

/** One finding of the review of bidders, their members and their representatives, as the server sends it. */
export interface RecheckFinding {
  id?: DiffId
  /** Its kind: a key of `RECHECK_TYPE_INFO`. */
  type: string
  /** One of `RECHECK_CMP_TYPE`. */
  cmp_type: number
  /** Its number on the server, which is not its position in any list here. */
  index: number
  left_boxes?: PageRectMap | null
  right_boxes?: PageRectMap | null
  title?: string
  comment?: string
  left_text?: string
  right_text?: string
  left_item?: { text: string }
  right_item?: { text: string }
}

export interface RecheckAnswer {
  correlations?: RecheckFinding[] | null
  /** The bidders' relations as seen from each document. */
  recheck_relations?: Partial<Record<Side, RecheckFinding[] | null>> | null
}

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
