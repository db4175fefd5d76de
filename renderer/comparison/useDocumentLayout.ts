import { isEqual } from 'lodash-es'
import { nextTick, watch } from 'vue'
import { featurePerimeter } from '@/session/perimeters'
import type { Side } from '@/store/formatDiff'
import type { DocSize } from './documentPosition'
import { firstBoxOf, SIDES } from './ShownDiff'
import type { Alignment } from './selection/useAlignment'
import type { CompareView } from './useCompareView'
import type { ViewLines } from './useViewLines'

export type DocumentLayout = ReturnType<typeof useDocumentLayout>

/** Keeps the strip, the documents and the lines together while pages are drawn and the documents change their size. */
export function useDocumentLayout(view: CompareView, alignment: Alignment, lines: ViewLines) {
  const forceRelineOnPageRendered = new Set<Side>()
  /** The strip's height at the last measurement: what was in sight before a resize is judged by it. */
  let stripHeight = 0

  for (const side of SIDES) {
    // A zoom, a new window size and a page that turns out to be of another size all show here.
    watch(
      () => view.scrollContainers[side],
      (container, _, onCleanup) => {
        if (!container) return
        const observer = new ResizeObserver(() => updateDocsSize(side))
        for (const element of [container, ...container.querySelectorAll('.pdfViewer')]) observer.observe(element)
        onCleanup(() => observer.disconnect())
      },
    )
  }

  function readDocSize(side: Side): DocSize | undefined {
    const htmlViewer = view.htmlViewers[side]
    return htmlViewer
      ? { headerHeight: 0, docHeight: htmlViewer.getContentHeight() }
      : view.pdfViewers[side]?.getDocSize()
  }

  /** Measures a side; true when it has changed. */
  function setDocSize(side: Side): boolean {
    const size = readDocSize(side)
    if (!size || isEqual(size, view.docSizes[side])) return false
    view.docSizes[side] = size
    return true
  }

  function wasIconInSight(): boolean {
    const icon = alignment.locateActiveIcon()
    const top = view.diffControlsBar?.getBoundingClientRect().top ?? 0
    return icon !== undefined && icon.bottom > top && icon.top < top + stripHeight
  }

  async function updateDocsSize(side: Side) {
    const wasShown = wasIconInSight()
    const hasChanged = setDocSize(side)
    // The strip lays its icons out anew.
    await nextTick()
    const previousHeight = stripHeight
    stripHeight = view.diffControlsBar?.clientHeight ?? 0

    if (view.awaitsPage.left || view.awaitsPage.right) {
      if (hasChanged) alignment.showCurrentDiff(true)
    } else if (side === 'left' && (hasChanged || stripHeight !== previousHeight)) {
      // Whoever is reading elsewhere, or zooming in on a spot, is not taken back to the difference.
      if (wasShown && !(view.isScrollLeftViewer && stripHeight === previousHeight)) alignment.showCurrentDiff(true)
      else alignment.followLeftDocument()
    }
    lines.refreshDefaultSvgPolyLine()
  }

  async function onPageRendered(page: number, side: Side) {
    const isCurrentPage = view.currentDiff !== undefined && firstBoxOf(view.currentDiff, side)?.page === page
    const isForced = forceRelineOnPageRendered.delete(side)
    if (!isCurrentPage && !isForced) return
    lines.renderSVGPolyline(side)
    const isAwaited = isCurrentPage && view.awaitsPage[side]
    if (!isAwaited && !isForced) return

    // Only now is it known how large the page is, and whether it had to be turned.
    const { currentDiff } = view
    const hasChanged = setDocSize(side)
    await nextTick()
    if (currentDiff !== view.currentDiff) return
    if (isAwaited) view.awaitsPage[side] = false
    if (!currentDiff) return
    if (hasChanged || isForced) alignment.showCurrentDiff(true)
    else alignment.syncPDFViewerPositionByDiffControlBar(side)
    lines.refreshDefaultSvgPolyLine()
  }

  function markRelineOnNextPageRendered(sides: readonly Side[] = SIDES) {
    for (const side of sides) forceRelineOnPageRendered.add(side)
  }

  let alignedDiff: unknown
  /** One edition has both documents aligned once more when the marks of a new difference appear. */
  async function onAnnotationRendered({ id }: { id: string }) {
    if (!featurePerimeter.enableJumpDiffCenter()) return
    if (alignedDiff === view.currentDiff || !view.currentDiffAnnotations.includes(id)) return
    alignedDiff = view.currentDiff
    await nextTick()
    alignment.syncPDFViewerPositionByDiffControlBar()
  }

  return { setDocSize, updateDocsSize, onPageRendered, onAnnotationRendered, markRelineOnNextPageRendered }
}
