import { EXTRA_DIFF_TYPE_LIST, EXTRA_TWICE_DIFF_TYPES } from '@/store/differenceTypes'
import type { DiffTypeMember } from '@/store/formatDiff'
import type { DiffFilters, TypeListState } from '@/store/modules/typeList'

const isExtra = (type: string) => EXTRA_DIFF_TYPE_LIST.includes(type)

/** Headers, footers and identical content show only when asked for, and then hide everything else. */
export function filterDiffResult<Diff extends DiffTypeMember>(list: readonly Diff[], filters: DiffFilters): Diff[] {
  const types = filters.types && new Set(filters.types)
  const ids = filters.ids && new Set(filters.ids.map(({ id }) => id))
  const wantsExtra = filters.types?.some(isExtra) ?? false
  return list.filter(
    ({ id, type }) => (ids?.has(id) ?? true) && (types?.has(type) ?? true) && isExtra(type) === wantsExtra,
  )
}

/** The total that the navigator shows under this filter. */
export function countDiffs(totalDiff: TypeListState['totalDiff'], { ids, types }: DiffFilters): number {
  if (ids) return ids.filter(({ type }) => types?.includes(type) ?? true).length
  const counted = types?.filter((type) => !EXTRA_TWICE_DIFF_TYPES.includes(type)) ?? []
  return counted.reduce((sum, type) => sum + (totalDiff[type] ?? 0), 0)
}
