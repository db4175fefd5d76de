import type { DiffRecord, Side } from '@/session/protocol/DiffRecord'
import { getDiffFilterType, getDiffTypeDetail } from '@/store/differenceTypes'
import type { ComparisonResult } from '../compare/ComparisonResult'

/** A difference in words and places, as the exports show it. Pages count from 0. */
export function describeDifference({ contexts }: ComparisonResult, record: DiffRecord) {
  const sideOf = (side: Side) => ({
    text: (contexts[Number(record.id)]?.diffs ?? []).map((unit) => unit[side].text || '（无）').join(' … '),
    // a repeat point has its text among the pages
    places: Object.entries(record[`${side}_box`] ?? {})
      .filter(([key]) => key !== 'text')
      .map(([key, rects]) => ({ page: Number(key.slice(4)), rects })),
  })
  return { kind: getDiffTypeDetail(getDiffFilterType(record)).text, left: sideOf('left'), right: sideOf('right') }
}
