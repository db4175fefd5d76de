import { ALL_TYPES, EXTRA_DIFF_TYPE_LIST } from '@/store/differenceTypes'
import { listTypes } from '@/store/modules/typeList'
import { store } from '@/store/store'

/** Puts the types ticked in the difference list in force, within the chapter if one is chosen. Gives those now shown. */
export function filterByTypes(selected: string[]): string[] {
  const { diffTypes, diffFilters } = store.state.pdfDiffResultModule
  const types = selected.includes(ALL_TYPES) ? listTypes(diffTypes, EXTRA_DIFF_TYPE_LIST) : [...selected]
  store.commit('pdfDiffResultModule/SET_CURRENT_TYPE_SELECTED', selected)
  store.commit('pdfDiffResultModule/SET_DIFF_FILTERS', { ...diffFilters, types })
  return types
}
