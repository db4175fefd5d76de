import { ALL_TYPES, EXTRA_DIFF_TYPE } from '@/store/differenceTypes'
import { store } from '@/store/store'
import { typesOfAll } from '../type-filter/typesOfAll'

/** Puts the types ticked in the difference list in force, within the chapter if one is chosen. Gives those now shown. */
export function filterByTypes(selected: string[]): string[] {
  const { diffTypes, diffFilters } = store.state.pdfDiffResultModule
  // no difference has the font group's own type: it stands for those of its members
  const fonts = diffTypes.find(({ type }) => type === EXTRA_DIFF_TYPE.FONT_FORMAT_TYPE)
  const typesOf = (type: string) => (type === fonts?.type ? fonts.data.map((member) => member.type) : type)
  const types = selected.includes(ALL_TYPES) ? typesOfAll(diffTypes) : [...new Set(selected.flatMap(typesOf))]
  store.commit('pdfDiffResultModule/SET_CURRENT_TYPE_SELECTED', selected)
  store.commit('pdfDiffResultModule/SET_DIFF_FILTERS', { ...diffFilters, types })
  return types
}
