import { computed, nextTick, shallowRef, watch } from 'vue'
import { platformPerimeter } from '@/session/perimeters'
import type { DiffId } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import { countDiffs, filterDiffResult } from './filterDiffResult'
import type { ResultParts } from './ResultParts'

export type CurrentDiff = ReturnType<typeof useCurrentDiff>

/** The differences that pass the filter, and which of them is shown. */
export function useCurrentDiff({ pdfCompare }: ResultParts) {
  const result = store.state.pdfDiffResultModule

  const filteredDiffResult = computed(() => filterDiffResult(result.diffResult, result.diffFilters))
  const diffCount = computed(() => countDiffs(result.totalDiff, result.diffFilters))
  /** The current difference, as the view last reported it. */
  const currentDiffIndex = shallowRef(-1)
  const currentDiffId = shallowRef<DiffId>()

  const clearMiniDiff = () => store.dispatch('pdfDiffResultModule/setCurrentMiniDiff', {})

  /** Ids from the address are texts. */
  const indexOf = (wanted: unknown) => filteredDiffResult.value.findIndex(({ id }) => String(id) === String(wanted))

  /** A difference that is asked for by name is shown even when it is an ignored one. */
  function selectDiffItem(index: number) {
    if (!filteredDiffResult.value[index]) return
    pdfCompare.value?.diffControlBarRef?.selectDiffItem(index, { inCenter: true, ignoreAutoJump: true })
  }

  function changeCurrentDiff(id: DiffId | undefined, index: number) {
    if (platformPerimeter.isKelpra()) store.dispatch('pdfDiffResultModule/checkDifference', {}).catch(console.error)
    const { parentDiffId = id } = result.currentMiniDiff
    if (parentDiffId !== id) clearMiniDiff()
    currentDiffIndex.value = index
    currentDiffId.value = id
  }

  /** Selects anew after a change of the filter, under which the old index means another difference. */
  function restartSelection(selectFirst: boolean) {
    currentDiffIndex.value = -1
    currentDiffId.value = undefined
    clearMiniDiff()
    pdfCompare.value?.handleDiffFiltersChanged(selectFirst)
  }

  // The list can change without a word, when the differences marked wrong arrive or one of them is marked right.
  watch([filteredDiffResult, currentDiffId], async ([list, id]) => {
    if (id === undefined || list[currentDiffIndex.value]?.id === id) return
    const index = indexOf(id) === -1 ? Math.min(currentDiffIndex.value, list.length - 1) : indexOf(id)
    restartSelection(false)
    await nextTick()
    selectDiffItem(index)
  })

  return {
    filteredDiffResult,
    diffCount,
    currentDiffIndex,
    currentDiffId,
    indexOf,
    selectDiffItem,
    changeCurrentDiff,
    restartSelection,
    clearMiniDiff,
  }
}
