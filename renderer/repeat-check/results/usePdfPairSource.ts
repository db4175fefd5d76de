import { computed, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { isReversed } from '@/results/DiffResult/isReversed'
import { type ElementsIndex, getElementsIndexData } from '@/session/api/similarity'
import { featurePerimeter } from '@/session/perimeters'
import type { CompareId } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import type { PairSource } from './PairSource'
import { readText } from './readText'

/** A pair of two PDF documents: its points, merged or not, and its key elements. */
export function usePdfPairSource() {
  const route = useRoute()
  const result = store.state.pdfDiffResultModule
  const review = store.state.repeatCheckModule
  const loads = new LoadCounter()

  const isReverse = computed(() => isReversed(route.query))
  const isMerging = shallowRef(featurePerimeter.enableMergeRepeatPoints())
  const elemenetsIndex = shallowRef<ElementsIndex>()

  // Nothing can be ignored while the merged points are shown, so they need not follow that list.
  watch(
    [() => result.diffResult, elemenetsIndex, isMerging],
    ([diffResult, index]) => {
      if (!index || !isMerging.value) return
      const { ignoreDiffIds } = result
      store.dispatch('repeatCheckModule/mergeDiffResultByIndexes', { diffResult, elemenetsIndex: index, ignoreDiffIds })
    },
    { flush: 'sync' },
  )

  function loadElementsIndex(compareId: CompareId) {
    return loads.load('index', getElementsIndexData(compareId), ({ left, right }) => {
      elemenetsIndex.value = isReverse.value ? { left: right, right: left } : { left, right }
    })
  }

  const source: PairSource = {
    result,
    reset() {
      loads.reset()
      elemenetsIndex.value = undefined
      store.commit('pdfDiffResultModule/RESET_DIFF_RESULT')
      store.commit('repeatCheckModule/RESET_PAIR_DATA')
      store.commit('shareModule/RESET_SHARE_STATE')
    },
    loadInfo: (compareId) =>
      store.dispatch('pdfDiffResultModule/getCompareInfo', { compareId, params: { reverse: isReverse.value } }),
    loadContent(compareId) {
      const pair = { compareId, reverse: isReverse.value }
      return [
        store.dispatch('pdfDiffResultModule/getDiffResult', { ...pair, includesEqual: true, getIgnore: true }),
        ...(featurePerimeter.enableMergeRepeatPoints() ? [loadElementsIndex(compareId)] : []),
        ...(featurePerimeter.enableCompareRecheck()
          ? [store.dispatch('repeatCheckModule/getCompareRecheckData', pair)]
          : []),
      ]
    },
    saveIgnored: (change) => store.dispatch('pdfDiffResultModule/updateIgnoreDiffIds', change),
    listPoints: () =>
      isMerging.value && review.mergedDiffResult.length > 0 ? review.mergedDiffResult : result.diffResult,
    isReverse: () => isReverse.value,
    textOf: (point) => readText(point.left_box) || readText(point.right_box),
    rightTextsOf: (point) => [readText(point.right_box)],
    leftKeyOf: (point) => JSON.stringify(point.left_box),
  }

  return { source, isMerging, isReverse }
}
