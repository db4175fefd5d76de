import { computed, shallowRef, watch } from 'vue'
import { fetchDiffContexts } from '@/session/api/compareResults'
import { showFailure } from '@/session/errors/showFailure'
import type { DiffContexts } from '@/session/protocol/DiffContext'
import type { DiffBox, DiffItem } from '@/store/formatDiff'
import type { PairSource } from './PairSource'
import type { RepeatPanelItem } from './repeatPointGroups'

const pageNumberOf = (box: DiffBox | null) => (box ? box.page + 1 : '')

/** Whether the panel of repeat points is open, and its entries, whose texts are fetched when it first needs them. */
export function useRepeatPanel(source: PairSource) {
  const { result } = source
  const isOpen = shallowRef(false)
  const fetched = shallowRef<{ points: readonly DiffItem[]; contexts?: DiffContexts }>()
  /** The request for the points that are shown now, under way or answered. */
  const current = computed(() => (fetched.value?.points === result.diffResult ? fetched.value : undefined))

  async function fetchContextsData() {
    const { diffResult: points, compareDetail } = result
    if (current.value || points.length === 0 || compareDetail.id === undefined) return
    fetched.value = { points }
    try {
      const { data } = await fetchDiffContexts(
        compareDetail.id,
        points.map(({ id }) => id),
      )
      if (points === result.diffResult) fetched.value = { points, contexts: data }
    } catch (failure) {
      if (points !== result.diffResult) return
      // An empty panel would say that nothing recurs. The next opening asks again.
      isOpen.value = false
      fetched.value = undefined
      showFailure(failure)
    }
  }

  watch([isOpen, () => result.diffResult], () => isOpen.value && fetchContextsData())

  const panelListData = computed((): RepeatPanelItem[] => {
    const contexts = current.value?.contexts
    if (!contexts) return []
    const side = source.isReverse?.() ? 'left' : 'right'
    return result.diffResult.map((point) => {
      const texts = contexts[point.id]?.diffs?.map((unit) => unit[side].text) ?? []
      return {
        id: point.id,
        leftPageNumber: pageNumberOf(point.leftFirstBox),
        rightPageNumber: pageNumberOf(point.rightFirstBox),
        texts: texts.some(Boolean) ? texts : source.rightTextsOf(point),
        key: source.leftKeyOf(point),
      }
    })
  })

  return {
    isOpen,
    panelListData,
    contextsLoading: computed(() => current.value !== undefined && !current.value.contexts),
  }
}
