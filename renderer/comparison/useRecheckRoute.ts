import { mapValues, omit } from 'lodash-es'
import { computed, watch } from 'vue'
import { useRouter } from 'vue-router'
import { queryText } from '@/base/address/queryText'
import { updateRouteQuery } from '@/base/address/updateRouteQuery'
import { RECHECK_CMP_TYPE } from '@/session/api/recheckTypes'
import { store } from '@/store/store'

const KEYS = ['recheckType', 'recheckCmpType', 'recheckIndex']

/** Keeps the key element under review in the address, so that a reload returns to it. */
export function useRecheckRoute(isReviewOpen: () => boolean) {
  const router = useRouter()
  const review = store.state.repeatCheckModule
  const activeItem = computed(() =>
    isReviewOpen() ? review.activeRecheckData.data?.[review.activeRecheckIndex ?? -1] : undefined,
  )

  watch(activeItem, (item) => {
    const { query } = router.currentRoute.value
    if (!item) {
      // A pair that is loaded anew ends the review too, but then the address names what is wanted next.
      if (store.state.pdfDiffResultModule.compareDetail.id !== undefined)
        updateRouteQuery(router, Object.fromEntries(KEYS.map((key) => [key, undefined])))
      return
    }
    // No repeat point is current now. It stays how the documents stand, where the way back leads and what lets one in.
    const others = mapValues(omit(query, ['reverse', 'backUrl', 'p']), () => undefined)
    const named = { recheckType: item.customType, recheckCmpType: item.cmp_type, recheckIndex: item.index }
    updateRouteQuery(router, { ...others, ...named })
  })

  /** Opens the review at the item that the address names. False when it names none that exists. */
  function checkRecheckQuery(): boolean {
    const [type, cmpType, index] = KEYS.map((key) => queryText(router.currentRoute.value.query, key))
    const group = store.state.repeatCheckModule.recheckData.find((each) => each.type === type)
    if (!group || !cmpType || !index) return false
    const isConsistent = Number(cmpType) === RECHECK_CMP_TYPE.EQUAL
    const position = group.data[isConsistent ? 'consistent' : 'inconsistent'].findIndex(
      (item) => item.index === Number(index),
    )
    if (position < 0) return false
    store.dispatch('repeatCheckModule/openRecheckList', { group, isConsistent, position })
    return true
  }

  return { checkRecheckQuery }
}
