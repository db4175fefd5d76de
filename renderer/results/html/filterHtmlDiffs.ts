import { DIFF_TYPE, isDiffTypeMatchedByFilters } from '@/store/differenceTypes'
import type { HtmlDiffItem } from '@/store/formatDiff'
import type { DiffFilters } from '@/store/modules/typeList'

export const isInHeaderOrFooter = ({ diffType }: HtmlDiffItem) => diffType.category === DIFF_TYPE.HEADER_FOOTER

/**
 * The differences that a filter lets through. One in a header or footer, or of punctuation only, still has the `type`
 * of an ordinary one, but the filter panel counts it apart, so it passes by its own filter type only.
 */
export function filterHtmlDiffs(diffs: readonly HtmlDiffItem[], { ids, types }: DiffFilters): HtmlDiffItem[] {
  const wanted = ids && new Set(ids.map(({ id }) => id))
  return diffs.filter(({ id, diffType }) => (wanted?.has(id) ?? true) && isDiffTypeMatchedByFilters(diffType, types))
}
