import { ALL_TYPES } from '@/store/differenceTypes'
import { store } from '@/store/store'
import { typesOfAll } from '../type-filter/typesOfAll'

/** Puts the types ticked in the difference list in force, within the chapter if one is chosen. Gives those now shown. */
export function filterByTypes(selected: string[]): string[] {
  const { diffTypes, diffFilters } = store.state.pdfDiffResultModule
  const types = selected.includes(ALL_TYPES) ? typesOfAll(diffTypes) : [...selected]
  store.commit('pdfDiffResultModule/SET_CURRENT_TYPE_SELECTED', selected)
  store.commit('pdfDiffResultModule/SET_DIFF_FILTERS', { ...diffFilters, types })
  return types
}
