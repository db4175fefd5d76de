import type { PageInfo } from '@/session/protocol/CompareInfo'
import type { DiffContext } from '@/session/protocol/DiffContext'
import type { DiffRecord } from '@/session/protocol/DiffRecord'
import type { SyllabusItem } from '@/session/protocol/SyllabusItem'

/** What is stored of a comparison. Pairs are left document, right document. */
export interface ComparisonResult {
  differences: DiffRecord[]
  /** The count without headers and footers, which the client counts apart. */
  total_diff: number
  detail_diff_count: Record<string, number>
  contexts: Record<number, DiffContext | undefined>
  syllabus: [SyllabusItem[], SyllabusItem[]]
  pageInfo: [PageInfo[], PageInfo[]]
  /** Percent. */
  similarity: number
}
