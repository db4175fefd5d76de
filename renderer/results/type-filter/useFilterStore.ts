import type { DiffFilters } from '@/store/modules/typeList'
import { store } from '@/store/store'

/** Which kind of result is filtered: two PDFs, two HTML documents, or one document against many. */
export type FilterMode = 'pdf' | 'html' | 'multi'

/** Writes to the result module of the mode. */
export function useFilterStore(mode: () => FilterMode) {
  return {
    getFilters: () => store.state[`${mode()}DiffResultModule`].diffFilters,
    setFilters: (filters: DiffFilters) => store.commit(`${mode()}DiffResultModule/SET_DIFF_FILTERS`, filters),
    setSelectedTypes: (types: string[]) => store.commit(`${mode()}DiffResultModule/SET_CURRENT_TYPE_SELECTED`, types),
  }
}
