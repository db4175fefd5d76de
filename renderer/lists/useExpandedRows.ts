import { computed } from 'vue'
import { store } from '@/store/store'

/** The ids of the open folder rows. They live in the store, so they are open again after a visit to a result. */
export function useExpandedRows() {
  return computed({
    get: () => store.state.projectListModule.expandRowKeys,
    set: (ids) => store.dispatch('projectListModule/setExpandRowKeys', ids),
  })
}
