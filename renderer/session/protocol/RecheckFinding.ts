import type { DiffId, PageRectMap, Side } from './DiffRecord'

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
