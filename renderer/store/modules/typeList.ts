import { markRaw } from 'vue'
import { ALL_TYPES, EXTRA_DIFF_TYPE } from '../differenceTypes'
import { fieldSetter } from '../fieldAccess'
import type { DiffTypeGroup, DiffTypeMember } from '../formatDiff'
import type { Commit } from '../typedPaths'

// The types, counts and filter of a result. All result modules hold them under the same names,
// so that one filter panel serves them all.

/** A key that is absent does not filter. */
export interface DiffFilters {
  /** "diff", "equal", a secondary category or, in one-to-many results, "all" or "check". */
  category?: string
  types?: readonly string[]
  /** Only these differences: the filter panel's choice, the outline's chapter, and those marked wrong. */
  ids?: readonly DiffTypeMember[]
  chapterIds?: readonly DiffTypeMember[]
  wrongIds?: readonly DiffTypeMember[]
}

export interface TypeListState {
  diffTypes: readonly DiffTypeGroup[]
  /** The count shown for each type and for "all". */
  totalDiff: Record<string, number | undefined>
  diffFilters: DiffFilters
  /** The types ticked in the type choice. */
  currentTypeSelected: string[]
}

export const typeListState = (): TypeListState => ({
  diffTypes: [],
  totalDiff: {},
  diffFilters: {},
  currentTypeSelected: [ALL_TYPES],
})

const set = fieldSetter<TypeListState>()

export const typeListMutations = {
  SET_DIFF_TYPES(state: TypeListState, groups: readonly DiffTypeGroup[]) {
    // Only ever replaced whole, so its thousands of members need no proxies.
    state.diffTypes = markRaw(groups)
  },
  SET_TOTAL_DIFF: set('totalDiff'),
  SET_DIFF_FILTERS: set('diffFilters'),
  SET_CURRENT_TYPE_SELECTED: set('currentTypeSelected'),
}

/** Shows the type list of a result that has just been loaded, with every type ticked. */
export function commitTypeList(
  commit: Commit<typeof typeListMutations>,
  { diffTypes, totalDiff, diffFilters }: Omit<TypeListState, 'currentTypeSelected'>,
): void {
  commit('SET_DIFF_TYPES', diffTypes)
  commit('SET_TOTAL_DIFF', totalDiff)
  commit('SET_DIFF_FILTERS', diffFilters)
  commit('SET_CURRENT_TYPE_SELECTED', [ALL_TYPES])
}

export function withoutEqual(groups: readonly DiffTypeGroup[]): DiffTypeGroup[] {
  return groups.filter(({ type }) => type !== EXTRA_DIFF_TYPE.EQUAL)
}

export function countByType(groups: readonly DiffTypeGroup[]): TypeListState['totalDiff'] {
  return Object.fromEntries(groups.map(({ type, count }) => [type, count]))
}

/** The groups' types without "all" and without the given ones. */
export function listTypes(groups: readonly DiffTypeGroup[], except: readonly string[] = []): string[] {
  return groups.map(({ type }) => type).filter((type) => type !== ALL_TYPES && !except.includes(type))
}
