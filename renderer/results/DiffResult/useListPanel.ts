import { nextTick, shallowRef } from 'vue'
import { EventBus } from '@/base/EventBus'
import { awaitAnimationFrame } from '@/base/timing/awaitAnimationFrame'
import { store } from '@/store/store'
import { filterByTypes } from '../difference-list/filterByTypes'
import type { ResultParts } from './ResultParts'
import type { CurrentDiff } from './useCurrentDiff'

export type ListPanel = ReturnType<typeof useListPanel>

/** Opens and closes the difference list, which takes its width from the two documents. */
export function useListPanel({ pdfCompare, diffTypePanel }: ResultParts, current: CurrentDiff) {
  const isShowDifferenctListPanel = shallowRef(false)

  async function resetPdfDisplay() {
    await nextTick()
    const view = pdfCompare.value
    if (!view) return
    view.markRelineOnNextPageRendered(['left', 'right'])
    view.pdfViewer1?.setScale()
    view.pdfViewer2?.setScale()
    view.setLeftDocSize()
    view.pdfViewer2?.repositionSearchPopover()
    EventBus.emit('toggle-diff-navigator-tip', { visible: false })
  }

  async function refreshDiffRelationLineAfterLayout() {
    await awaitAnimationFrame()
    await awaitAnimationFrame()
    pdfCompare.value?.refreshDefaultSvgPolyLine()
  }

  async function handleOpenDiffListPanel() {
    isShowDifferenctListPanel.value = true
    await resetPdfDisplay()
    await refreshDiffRelationLineAfterLayout()
  }

  /** The types ticked in the list take the place of the filter panel's choice. */
  function showListChoice() {
    diffTypePanel.value?.followTypes?.(store.state.pdfDiffResultModule.diffFilters.types ?? [])
    diffTypePanel.value?.giveWay?.()
  }

  /** Filters by types and opens the list, which alone can show any choice of them. */
  async function openWithTypes(types: string[]) {
    filterByTypes(types)
    showListChoice()
    await handleOpenDiffListPanel()
  }

  /** The list's own choice of types ends with it. The difference on screen stays, wherever it now stands. */
  async function handleCloseDiffListPanel() {
    const shownId = current.currentDiffId.value
    isShowDifferenctListPanel.value = false
    current.clearMiniDiff()
    // before the difference is looked up, since this too changes the list
    diffTypePanel.value?.resetMultiDisplay?.()
    diffTypePanel.value?.restoreChoice?.()
    const index = current.indexOf(shownId)
    const hasMoved = index === -1 || index !== current.currentDiffIndex.value
    if (hasMoved) current.restartSelection(false)

    await resetPdfDisplay()
    if (hasMoved) current.selectDiffItem(Math.max(index, 0))
    await refreshDiffRelationLineAfterLayout()
  }

  return { isShowDifferenctListPanel, handleOpenDiffListPanel, handleCloseDiffListPanel, showListChoice, openWithTypes }
}
