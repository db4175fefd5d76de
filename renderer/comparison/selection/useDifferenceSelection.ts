import { nextTick, onScopeDispose, watch } from 'vue'
import { useRouter } from 'vue-router'
import { updateRouteQuery } from '@/base/address/updateRouteQuery'
import { EventBus } from '@/base/EventBus'
import type { DiffId, Side } from '@/session/protocol/DiffRecord'
import { EXTRA_DIFF_TYPE } from '@/store/differenceTypes'
import type { DiffBox } from '@/store/formatDiff'
import { store } from '@/store/store'
import {
  blocksOf,
  boxesOf,
  firstBoxOf,
  isMainDocumentCheck,
  type ListedDiff,
  type ShownDiff,
  SIDES,
} from '../ShownDiff'
import type { CompareView } from '../useCompareView'
import type { ViewLines } from '../useViewLines'
import { chooseSubFile, type SubFileChoice } from './chooseSubFile'
import type { SelectOptions } from './SelectOptions'
import { skipIgnored } from './skipIgnored'
import type { Alignment } from './useAlignment'

/** In CSS pixels. An icon nearer to the top of the strip than this lies under the navigator, or close below it. */
const TOP_CLEARANCE = 100

export type DifferenceSelection = ReturnType<typeof useDifferenceSelection>

/** Makes a difference the current one and brings both documents, the strip and the lines to it. */
export function useDifferenceSelection(view: CompareView, alignment: Alignment, lines: ViewLines) {
  const router = useRouter()

  /** A selection waits for renders. One that finds another number here afterwards has been overtaken, and ends. */
  let selectionCount = 0
  onScopeDispose(() => selectionCount++)

  watch(
    () => view.currentDiffIndex,
    (index) => view.emit('change-current-diff-index', index),
  )
  watch(
    () => view.currentDiff,
    (diff) => diff || view.emit('update-check-diff-data', {}),
  )

  async function changeCurrentDiff(wanted: number | string, options: SelectOptions = {}): Promise<void> {
    const index = resolveIndex(Number(wanted), options)
    if (index === undefined) return
    if (view.isReviewOpen) {
      // Choosing a repeat point ends the review of key elements, and that end shows it.
      view.temporaryDiffIndex = index
      return store.dispatch('repeatCheckModule/resetRecheckData')
    }
    const entry = view.filteredDiffResult[index]
    const choice = chooseWhatToShow(entry)
    if ('switchTo' in choice) {
      view.temporaryDiffIndex = index
      view.emit('change-right-diff-document', choice.switchTo)
      if (options.updateCurrentIndex) view.currentDiffIndex = index
      return
    }

    rememberInAddress(entry.id)
    resetDiffDisplay()
    EventBus.emit('reset-document-viewer-tools-box')
    if (!view.documentReady.left || !view.documentReady.right) {
      view.temporaryDiffIndex = index
      return
    }

    const { diff } = choice
    const selection = selectionCount
    if (view.isMultiDiffMode) view.emit('update-check-diff-data', isMainDocumentCheck(diff) ? diff : {})
    for (const side of SIDES) await view.htmlViewers[side]?.checkDiffItemDom(diff)
    await nextTick()
    if (selection !== selectionCount) return

    view.currentDiffIndex = index
    view.currentDiffAnnotations = SIDES.flatMap((side) => activeMarksOf(diff, side).map(({ id }) => id))
    // The strip moves its highlight, and the viewers get their marks.
    await nextTick()
    if (selection !== selectionCount) return

    bringOnScreen(diff, options.inCenter || isCrossPage(diff) || isOffViewport(diff))
    view.emit('change-current-diff', entry.id, index)
  }

  function rememberInAddress(id: DiffId) {
    const resultId = String(id)
    if (router.currentRoute.value.query.resultId !== resultId) updateRouteQuery(router, { resultId })
  }

  function resolveIndex(index: number, { rerender, ignoreAutoJump, updateCurrentIndex }: SelectOptions) {
    const { filteredDiffResult: list, currentDiffIndex } = view
    if (!list[index] || (index === currentDiffIndex && !rerender && !view.isReviewOpen)) return undefined
    const skips = view.enableJumpIgnore && !ignoreAutoJump && !updateCurrentIndex
    return skips ? skipIgnored(list, index, currentDiffIndex, view.ignoreIds) : index
  }

  function chooseWhatToShow(entry: ListedDiff): SubFileChoice {
    if (!view.isMultiDiffMode) return { diff: entry }
    return chooseSubFile(entry, store.state.multiDiffResultModule.currentSubFileNum, view.displaySubFileNums)
  }

  /** Where a pair is unchanged only its blocks stand out, unless sameness is what is looked for. */
  function activeMarksOf(diff: ShownDiff, side: Side): readonly DiffBox[] {
    const isUnchanged = diff.type === EXTRA_DIFF_TYPE.EQUAL && !view.isSimilarityMode
    return isUnchanged ? blocksOf(diff, side) : [...boxesOf(diff, side), ...blocksOf(diff, side)]
  }

  function isCrossPage(diff: ShownDiff): boolean {
    return SIDES.some((side) => {
      const viewer = view.pdfViewers[side]
      return viewer && boxesOf(diff, side).some(({ page }) => page !== viewer.currentPageNumber - 1)
    })
  }

  function isOffViewport(diff: ShownDiff): boolean {
    const icon = alignment.locateActiveIcon()
    if (!icon || icon.top - (view.diffControlsBar?.getBoundingClientRect().top ?? 0) < TOP_CLEARANCE) return true
    return SIDES.some((side) => {
      const viewer = view.pdfViewers[side]
      const roomBelow = (view.scrollContainers[side]?.getBoundingClientRect().bottom ?? 0) - icon.bottom
      if (!viewer) {
        const place = view.htmlViewers[side]?.getDiffLineAnchorElement(diff.id)
        return (place?.getBoundingClientRect().height ?? 0) > roomBelow
      }
      return blocksOf(diff, side).some(({ outline }) => (outline[3] - outline[1]) * viewer.getScale() > roomBelow)
    })
  }

  function bringOnScreen(diff: ShownDiff, inCenter: boolean) {
    alignment.showCurrentDiff(inCenter)
    for (const side of SIDES) {
      const viewer = view.pdfViewers[side]
      if (!viewer) continue
      // The other pages get their marks when they are drawn.
      const marks = activeMarksOf(diff, side)
      const drawnPages = viewer.getRenderedPages()
      viewer.refreshPageAnnotations(drawnPages.filter((drawn) => marks.some(({ page }) => page === drawn)))
      const firstBox = firstBoxOf(diff, side)
      view.awaitsPage[side] = firstBox !== undefined && !drawnPages.includes(firstBox.page)
      viewer.drawVisiblePages()
    }
    lines.refreshDefaultSvgPolyLine()
  }

  function resetDiffDisplay() {
    selectionCount++
    view.currentDiffAnnotations = []
    lines.clearSVGPolyline()
    for (const side of SIDES) {
      view.awaitsPage[side] = false
      view.pdfViewers[side]?.clearActiveMarks()
    }
  }

  function clearSelection() {
    resetDiffDisplay()
    view.currentDiffIndex = -1
    view.temporaryDiffIndex = -1
  }

  async function handleDiffFiltersChanged(gotoNext = true) {
    clearSelection()
    await nextTick()
    if (gotoNext) view.diffControlBarRef?.selectDiffItem(0)
  }

  /** Shows the selection that is waiting, or else the current one, again. */
  function refreshDiffControlBarActiveAndSvgPolyline() {
    const index = view.temporaryDiffIndex >= 0 ? view.temporaryDiffIndex : view.currentDiffIndex
    view.temporaryDiffIndex = -1
    // Whatever was to be skipped has been, when the selection was asked for.
    return changeCurrentDiff(index, { inCenter: true, rerender: true, ignoreAutoJump: true })
  }

  /** The user went to another sheet of a workbook: its first difference becomes the current one. */
  async function onChangeExcelTable(sheet: string, side: Side) {
    view.emit('change-excel-table', sheet, side)
    await nextTick()
    const container = view.htmlViewers[side]?.getContentContainer()
    if (!container) return
    const marks = container.querySelectorAll<HTMLElement>(`[data-diff-id][data-table-sheet="${CSS.escape(sheet)}"]`)
    const onSheet = new Set(Array.from(marks, ({ dataset }) => dataset.diffId?.split(' ') ?? []).flat())
    const listed = view.filteredDiffResult.filter(({ id }) => onSheet.has(String(id)))
    const wanted = listed.find(({ id }) => !view.ignoreIds.includes(id)) ?? listed.at(0)
    if (wanted) return changeCurrentDiff(view.filteredDiffResult.indexOf(wanted), { ignoreAutoJump: true })
    clearSelection()
    view.diffControlBarRef?.setSelectDiffIndex(null)
    view.emit('change-current-diff', undefined, -1)
  }

  return {
    changeCurrentDiff,
    rememberInAddress,
    resetDiffDisplay,
    clearSelection,
    handleDiffFiltersChanged,
    refreshDiffControlBarActiveAndSvgPolyline,
    onChangeExcelTable,
  }
}
