import type { DiffRecord, Side } from '@/session/protocol/DiffRecord'
import { getDiffFilterType, getDiffTypeDetail } from '@/store/differenceTypes'
import type { ComparisonResult } from '../compare/ComparisonResult'

/** A difference in words and places, as the exports show it. Pages count from 0. */
export function describeDifference({ contexts }: ComparisonResult, record: DiffRecord) {
  const textOf = (side: Side) => {
    const texts = (contexts[Number(record.id)]?.diffs ?? []).map((unit) => unit[side].text)
    // several words that were inserted stand beside nothing
    return (texts.some(Boolean) ? texts : texts.slice(0, 1)).map((text) => text || '（无）').join(' … ')
  }
  const sideOf = (side: Side) => ({
    text: textOf(side),
    // a repeat point has its text among the pages
    places: Object.entries(record[`${side}_box`] ?? {})
      .filter(([key]) => key !== 'text')
      .map(([key, rects]) => ({ page: Number(key.slice(4)), rects })),
  })
  return { kind: getDiffTypeDetail(getDiffFilterType(record)).text, left: sideOf('left'), right: sideOf('right') }
}
