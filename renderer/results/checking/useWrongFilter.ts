import { isEqual } from 'lodash-es'
import { computed, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { updateRouteQuery } from '@/base/address/updateRouteQuery'
import { COMPARE_FEEDBACK_TYPE } from '@/session/api/codes'
import type { DiffTypeMember } from '@/store/formatDiff'
import { store } from '@/store/store'

/**
 * Narrows the result to the differences marked wrong while the address asks for it. `wrongDiffs` gives none until the
 * marks are known.
 */
export function useWrongFilter(wrongDiffs: () => DiffTypeMember[] | undefined, onSwitched: () => void) {
  const route = useRoute()
  const router = useRouter()
  const result = store.state.pdfDiffResultModule

  const onlyShowWrong = computed({
    get: () => route.query.feedback === COMPARE_FEEDBACK_TYPE.WRONG,
    set: (isOn) => updateRouteQuery(router, { feedback: isOn ? COMPARE_FEEDBACK_TYPE.WRONG : undefined }),
  })

  // The filter panel writes whole filters. At once, so that whoever wrote one selects from the right list.
  watch(
    [onlyShowWrong, wrongDiffs, () => result.diffFilters],
    ([isOn, ids, filters]) => {
      const wrongIds = isOn ? ids : undefined
      if (!isEqual(filters.wrongIds, wrongIds))
        store.commit('pdfDiffResultModule/SET_DIFF_FILTERS', { ...filters, wrongIds })
    },
    { flush: 'sync' },
  )

  watch(onlyShowWrong, () => wrongDiffs() && onSwitched())

  return onlyShowWrong
}
