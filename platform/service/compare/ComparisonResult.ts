import type { DiffRecord } from '@/store/formatDiff/DiffRecord'
import type { PageInfo } from '@/store/modules/CompareInfo'
import type { DiffContext } from '@/store/modules/DiffContext'
import type { SyllabusItem } from '@/store/modules/SyllabusItem'

/** What `result.json` holds. Pairs are left document, right document. */
export interface ComparisonResult {
  differences: DiffRecord[]
  /** Without headers and footers, which the client counts apart. */
  total_diff: number
  detail_diff_count: Record<string, number>
  contexts: Record<number, DiffContext | undefined>
  syllabus: [SyllabusItem[], SyllabusItem[]]
  pageInfo: [PageInfo[], PageInfo[]]
  /** Percent. */
  similarity: number
}
