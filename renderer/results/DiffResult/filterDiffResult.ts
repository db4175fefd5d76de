import { compact, intersectionBy } from 'lodash-es'
import { EXTRA_DIFF_TYPE_LIST, EXTRA_TWICE_DIFF_TYPES } from '@/store/differenceTypes'
import type { DiffTypeMember } from '@/store/formatDiff'
import type { DiffFilters, TypeListState } from '@/store/modules/typeList'

const isExtra = (type: string) => EXTRA_DIFF_TYPE_LIST.includes(type)

/** The differences that are on all of the filter's lists, if it has any. */
function listedMembers({ ids, chapterIds, wrongIds }: DiffFilters): readonly DiffTypeMember[] | undefined {
  const lists = compact([ids, chapterIds, wrongIds])
  return lists.length > 0 ? lists.reduce((left, list) => intersectionBy(left, list, 'id')) : undefined
}

/** Headers, footers and identical content show only when asked for, and then hide everything else. */
export function filterDiffResult<Diff extends DiffTypeMember>(list: readonly Diff[], filters: DiffFilters): Diff[] {
  const types = filters.types && new Set(filters.types)
  const members = listedMembers(filters)
  const ids = members && new Set(members.map(({ id }) => id))
  const wantsExtra = filters.types?.some(isExtra) ?? false
  return list.filter(
    ({ id, type }) => (ids?.has(id) ?? true) && (types?.has(type) ?? true) && isExtra(type) === wantsExtra,
  )
}

/** The total that the navigator shows under this filter. */
export function countDiffs(totalDiff: TypeListState['totalDiff'], filters: DiffFilters): number {
  const { types } = filters
  const members = listedMembers(filters)
  if (members) return members.filter(({ type }) => types?.includes(type) ?? true).length
  const counted = types?.filter((type) => !EXTRA_TWICE_DIFF_TYPES.includes(type)) ?? []
  return counted.reduce((sum, type) => sum + (totalDiff[type] ?? 0), 0)
}
