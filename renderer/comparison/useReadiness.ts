import { nextTick, watch } from 'vue'
import { EventBus } from '@/base/EventBus'
import type { Side } from '@/session/protocol/DiffRecord'
import { SIDES } from './ShownDiff'
import type { DifferenceSelection } from './selection/useDifferenceSelection'
import type { CompareView } from './useCompareView'
import type { DocumentLayout } from './useDocumentLayout'
import type { ViewLines } from './useViewLines'

/** Waits for both documents, then sets the view up and tells the page. */
export function useReadiness(
  view: CompareView,
  selection: DifferenceSelection,
  layout: DocumentLayout,
  lines: ViewLines,
) {
  let hasBeenReady = false
  /** One-to-many: the right document is being replaced, or has been. */
  let onlyLoadRightFile = false
  let isNavigatorTipShowed = false

  // One-to-many, the comparison changes with every sub-file while the left document stays.
  watch(
    () => view.compareId,
    () => view.isMultiDiffMode || reset(),
  )

  for (const side of SIDES) {
    watch(
      () => {
        const shown = view.documentIn(side)
        return shown.isHtml ? shown.htmlContent : shown.url
      },
      () => setNotReady(side),
    )
  }

  function setNotReady(side: Side) {
    view.documentReady[side] = false
    view.documentFailed[side] = false
    view.scrollContainers[side] = null
    lines.clearSVGPolylineBySide(side)
  }

  function reset() {
    selection.clearSelection()
    for (const side of SIDES) setNotReady(side)
    hasBeenReady = false
    onlyLoadRightFile = false
  }

  async function onDocumentReady(side: Side) {
    view.documentReady[side] = true
    view.scrollContainers[side] =
      view.htmlViewers[side]?.getContentContainer() ?? view.pdfViewers[side]?.scrollContainer ?? null
    layout.setDocSize(side)
    if (!view.documentReady.left || !view.documentReady.right) return

    if (view.temporaryDiffIndex >= 0) selection.refreshDiffControlBarActiveAndSvgPolyline()
    const isFirstTime = !hasBeenReady
    hasBeenReady = true
    if (isFirstTime) lines.renderSVGContainer()
    // The page will ask the strip for a selection, which takes icons.
    await nextTick()
    if (isFirstTime) announceReadiness()
    if (onlyLoadRightFile) view.emit('only-load-right-file')
    lines.refreshDefaultSvgPolyLine()
  }

  function announceReadiness() {
    view.emit('document-ready')
    if (isNavigatorTipShowed) return
    isNavigatorTipShowed = true
    EventBus.emit('toggle-diff-navigator-tip', { visible: true, text: view.navigatorTip })
  }

  /** One-to-many: the page is about to replace the right document. */
  function resetRightDocumentChange() {
    if (!view.documentReady.left) return
    onlyLoadRightFile = true
    selection.resetDiffDisplay()
  }

  /** Has selections wait for a new right document from now on, while what is shown stays. */
  function resetRightDocumentState() {
    if (!view.documentReady.left) return
    onlyLoadRightFile = true
    view.documentReady.right = false
  }

  return { onDocumentReady, resetRightDocumentChange, resetRightDocumentState }
}
