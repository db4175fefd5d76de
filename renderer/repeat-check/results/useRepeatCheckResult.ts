import { computed, nextTick, proxyRefs, type Ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { queryText } from '@/base/address/queryText'
import type HybridRepeatCheckCompare from '@/comparison/facades/HybridRepeatCheckCompare.vue'
import type { CompareData } from '@/comparison/PdfCompareProps'
import type { SelectOptions } from '@/comparison/selection/SelectOptions'
import { getFileDownloadURL } from '@/session/api/files'
import type { DiffId } from '@/session/protocol/DiffRecord'
import type { PairSource } from './PairSource'
import { useIgnoredPoints } from './useIgnoredPoints'
import { usePairLoad } from './usePairLoad'
import { useRepeatPanel } from './useRepeatPanel'
import { useResultList } from './useResultList'

type ViewHandle = Pick<
  InstanceType<typeof HybridRepeatCheckCompare>,
  'documentReady' | 'diffControlBarRef' | 'pdfViewer1' | 'pdfViewer2'
>

export type RepeatCheckPage = ReturnType<typeof useRepeatCheckResult>

/** What both result pages do: load a pair, follow its current point, ignore points, list them, go to other pairs. */
export function useRepeatCheckResult(source: PairSource, view: Readonly<Ref<ViewHandle | null>>) {
  const route = useRoute()
  const { result } = source
  const { progress, init } = usePairLoad(source)
  const { isOpen: isPanelOpen, panelListData, contextsLoading } = useRepeatPanel(source)

  const filteredDiffResult = computed(() => source.listPoints?.() ?? result.diffResult)
  const currentDiffIndex = shallowRef(-1)
  const currentDiffId = computed((): DiffId | undefined => filteredDiffResult.value[currentDiffIndex.value]?.id)
  let awaitsFirstSelection = true

  const compareData = computed(() => {
    const { id, file1_id, file2_id } = result.compareDetail
    const urlOf = (fileId?: number) => (id === undefined || fileId === undefined ? '' : getFileDownloadURL(fileId, id))
    return {
      compareId: id,
      filteredDiffResult: filteredDiffResult.value,
      diffCount: filteredDiffResult.value.length,
      filesInfo: result.filesInfo,
      compareDetail: result.compareDetail,
      documentUrl: { left: urlOf(file1_id), right: urlOf(file2_id) },
      fileId: { file1Id: file1_id, file2Id: file2_id },
    } satisfies CompareData
  })

  function selectDiffItem(index: number, options: SelectOptions = {}) {
    if (filteredDiffResult.value[index])
      view.value?.diffControlBarRef?.selectDiffItem(index, { inCenter: true, ...options })
  }

  /** The first point when there is none with that id. */
  function selectDiffItemById(id: DiffId | null | undefined, options: SelectOptions = {}) {
    const index = filteredDiffResult.value.findIndex((point) => String(point.id) === String(id))
    selectDiffItem(Math.max(index, 0), { ...options, ignoreAutoJump: index >= 0 && options.ignoreAutoJump })
  }

  /** The first selection waits for the data and for both documents, whichever comes last. */
  async function handleFileAndDataReady() {
    // The strip lays out the icons of points that have only just come.
    await nextTick()
    const { left, right } = view.value?.documentReady ?? {}
    if (!awaitsFirstSelection || progress.loading || !left || !right) return
    awaitsFirstSelection = false
    if (!source.restoreSelection?.()) selectDiffItemById(queryText(route.query, 'resultId'), { ignoreAutoJump: true })
  }

  watch(
    () => progress.loading,
    (loading) => {
      if (!loading) return handleFileAndDataReady()
      awaitsFirstSelection = true
      currentDiffIndex.value = -1
    },
  )

  // The panel takes its width from the documents.
  watch(
    isPanelOpen,
    () => {
      view.value?.pdfViewer1?.setScale()
      view.value?.pdfViewer2?.setScale()
      view.value?.pdfViewer2?.repositionSearchPopover()
    },
    { flush: 'post' },
  )

  return proxyRefs({
    ...useResultList(source),
    progress,
    init,
    isPanelOpen,
    filteredDiffResult,
    currentDiffIndex,
    selectDiffItem,
    selectDiffItemById,
    hasRecord: computed(() => result.compareDetail.id !== undefined),

    viewInputs: computed(() => ({
      compareData: compareData.value,
      loading: progress.loading,
      ignoreIds: result.ignoreDiffIds,
      class: {
        'is-ignore-diff': currentDiffId.value !== undefined && result.ignoreDiffIds.includes(currentDiffId.value),
        'show-repeat-check-panel': isPanelOpen.value,
      },
    })),
    viewListeners: {
      documentReady: handleFileAndDataReady,
      ignoreDiffId: useIgnoredPoints(source),
      changeCurrentDiff(_id: DiffId | undefined, index: number) {
        currentDiffIndex.value = index
      },
    },

    panelInputs: computed(() => ({
      list: panelListData.value,
      ignoreIds: result.ignoreDiffIds,
      currentId: currentDiffId.value,
      loading: progress.loading || contextsLoading.value,
    })),
    panelListeners: {
      close() {
        isPanelOpen.value = false
      },
      jumpToDiff: (id: DiffId, options?: { fromIgnoredTab?: boolean }) =>
        selectDiffItemById(id, { ignoreAutoJump: options?.fromIgnoredTab }),
    },
  })
}
