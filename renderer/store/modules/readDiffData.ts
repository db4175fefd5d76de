import type { DiffData, DiffListElement } from '@/session/protocol/DiffRecord'
import type { ApiEnvelope } from '@/session/request/types'
import type { DiffCounts } from '../formatDiff'

export interface DiffList {
  data: DiffListElement[]
  totalDiffCount?: number
  detailDiffCount?: DiffCounts
}

/** Differences come as a list, or as a list with the server's counts. */
export function readDiffData({ data: body }: ApiEnvelope<DiffData>): DiffList {
  if (Array.isArray(body)) return { data: body }
  return { data: body.result, totalDiffCount: body.total_diff, detailDiffCount: body.detail_diff_count }
}
