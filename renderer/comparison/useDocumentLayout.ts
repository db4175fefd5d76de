import { isEqual } from 'lodash-es'
import { nextTick, watch } from 'vue'
import { featurePerimeter } from '@/session/perimeters'
import type { Side } from '@/session/protocol/DiffRecord'
import type { OrEmpty } from '@/store/OrEmpty'
import { type DocSize, growthAbove } from './documentPosition'
import { firstBoxOf, SIDES } from './ShownDiff'
import { bindTo } from './selection/bindTo'
import type { Alignment } from './selection/useAlignment'
import type { CompareView } from './useCompareView'
import type { ViewLines } from './useViewLines'

export type DocumentLayout = ReturnType<typeof useDocumentLayout>

/** Keeps the strip, the documents and the lines together while pages are drawn and the documents change their size. */
export function useDocumentLayout(view: CompareView, alignment: Alignment, lines: ViewLines) {
  const forceRelineOnPageRendered = new Set<Side>()
  /** The left viewer's size when it was last seen: what was in sight before a resize is judged by it. */
  let leftPane = new DOMRect()
  /** Where each reader was, and in how high a document. */
  const places = { left: { scrollTop: 0, scrollHeight: 0 }, right: { scrollTop: 0, scrollHeight: 0 } }

  for (const side of SIDES) {
    bindTo(
      () => view.scrollContainers[side],
      (on, container) =>
        on('scroll', () => {
          // When a document becomes shorter, the browser itself moves whoever is near its end.
          if (container.scrollHeight === places[side].scrollHeight) notePlace(side, container)
        }),
    )
    // A zoom, a new window size and a page that turns out to be of another size all show here.
    watch(
      () => view.scrollContainers[side],
      (container, _, onCleanup) => {
        if (!container) return
        // a document that comes as HTML wraps anew, and on a short page that changes no height
        const observer = new ResizeObserver(async () => {
          await updateDocsSize(side, Boolean(view.htmlViewers[side]))
          notePlace(side, container)
        })
        for (const element of [
          container,
          ...container.querySelectorAll('.pdfViewer, .html-page, .excel-table > table'),
        ])
          observer.observe(element)
        onCleanup(() => observer.disconnect())
      },
    )
  }

  function notePlace(side: Side, { scrollTop, scrollHeight }: HTMLElement) {
    places[side] = { scrollTop, scrollHeight }
  }

  function readDocSize(side: Side): DocSize | undefined {
    const htmlViewer = view.htmlViewers[side]
    return htmlViewer
      ? { headerHeight: 0, docHeight: htmlViewer.getContentHeight() }
      : view.pdfViewers[side]?.getDocSize()
  }

  /** Measures a side; true when it has changed. A new record has the strip lay its icons out anew. */
  function setDocSize(side: Side, hasMoved = false): boolean {
    const size = readDocSize(side)
    if (!size || (!hasMoved && isEqual(size, view.docSizes[side]))) return false
    view.docSizes[side] = size
    return true
  }

  /** `hasMoved`: something within the document has, which its size need not show. */
  async function updateDocsSize(side: Side, hasMoved?: boolean) {
    const icon = alignment.locateActiveIcon()
    const iconInSight = icon && icon.bottom > leftPane.top && icon.top < leftPane.bottom ? icon : undefined
    const isResized = side === 'left' && measureLeftPane()
    const before = view.docSizes[side]
    const hasChanged = setDocSize(side, hasMoved)
    const isZoomed = before.scale !== view.docSizes[side].scale
    // The strip lays its icons out anew.
    await nextTick()

    // The review of key elements places the documents itself.
    if (view.isReviewOpen) return lines.refreshDefaultSvgPolyLine()
    if (view.awaitsPage.left || view.awaitsPage.right) {
      if (hasChanged) alignment.showCurrentDiff(true)
    } else if (hasChanged && before.pagesHeight && !isZoomed && !(isResized && iconInSight)) {
      holdStill(side, before, iconInSight)
    } else if (side === 'left' && (hasChanged || isResized)) {
      // Whoever is reading elsewhere, or zooming in on a spot, is not taken back to the difference.
      if (iconInSight && (isResized || !isZoomedOnSpot(side))) alignment.showCurrentDiff(true)
      else alignment.followLeftDocument()
    } else if (side === 'right' && iconInSight && (isZoomed ? !isZoomedOnSpot(side) : hasChanged && isAsPlaced(side))) {
      // A Word document's lines break anew also when the customer-service bar comes beside it.
      alignment.showOnSide('right')
    }
    lines.refreshDefaultSvgPolyLine()
  }

  function isAsPlaced(side: Side): boolean {
    const container = view.scrollContainers[side]
    return container !== null && alignment.isAsPlaced(container)
  }

  function isZoomedOnSpot(side: Side): boolean {
    const hasPointer = side === 'left' ? view.isScrollLeftViewer : view.scrollContainers.right?.matches(':hover')
    // only a PDF viewer can be zoomed
    return Boolean(hasPointer) && view.pdfViewers[side]?.isFitted() === false
  }

  /**
   * Until it has been loaded, a page is taken to be as large as the first, and another screen has other gaps between the
   * pages. When that shows, the difference stays where it is shown; for a reader who has gone elsewhere, the page being
   * read does.
   */
  function holdStill(side: Side, before: DocSize, iconInSight?: DOMRect) {
    const container = view.scrollContainers[side]
    if (iconInSight && container && alignment.isAsPlaced(container)) {
      alignment.holdActiveIconAt(iconInSight.top)
      alignment.syncPDFViewerPositionByDiffControlBar(side)
    } else {
      holdPage(side, before)
      if (side === 'left') alignment.followLeftDocument()
    }
  }

  /** Keeps the page that is being read where it is, though those above it have another size now. */
  function holdPage(side: Side, before: OrEmpty<DocSize>) {
    const [container, after] = [view.scrollContainers[side], view.docSizes[side]]
    if (!container || before.docHeight === undefined || after.docHeight === undefined) return
    const { scrollTop, scrollHeight, clientHeight } = container
    const isAtEnd = scrollTop + clientHeight > scrollHeight - 1
    const offset = isAtEnd ? Math.max(scrollTop, places[side].scrollTop) : scrollTop
    // A search hit has been put in the middle, often below a page that is still to be turned.
    const readAt = container.querySelector('.current-hit') ? clientHeight / 2 : 0
    container.scrollTop = offset + growthAbove(offset + readAt, before, after)
  }

  /** True when its size has changed. */
  function measureLeftPane(): boolean {
    const { width, height } = leftPane
    leftPane = view.scrollContainers.left?.getBoundingClientRect() ?? leftPane
    return leftPane.width !== width || leftPane.height !== height
  }

  async function onPageRendered(page: number, side: Side) {
    if (view.isReviewOpen) {
      // The item's page may be wider than it was taken to be, which no height shows.
      const seat = view.loneDocument?.annotationSeat ?? side
      if (view.reviewedItem?.[`${seat}FirstBox`]?.page === page) setDocSize(side, true)
      return lines.renderSVGPolyline(side)
    }
    const { currentDiff } = view
    const isCurrentPage = currentDiff !== undefined && firstBoxOf(currentDiff, side)?.page === page
    if (forceRelineOnPageRendered.delete(side) || isCurrentPage) lines.renderSVGPolyline(side)
    if (!isCurrentPage || !view.awaitsPage[side]) return

    // Only now is it known how large the page is, and whether it had to be turned.
    const hasChanged = setDocSize(side)
    await nextTick()
    if (currentDiff !== view.currentDiff) return
    view.awaitsPage[side] = false
    if (hasChanged) alignment.showCurrentDiff(true)
    else alignment.showOnSide(side)
    lines.refreshDefaultSvgPolyLine()
  }

  function markRelineOnNextPageRendered(sides: readonly Side[] = SIDES) {
    for (const side of sides) forceRelineOnPageRendered.add(side)
  }

  let alignedDiff: unknown
  /** One edition has both documents aligned once more when the marks of a new difference appear. */
  async function onAnnotationRendered({ id }: { id: string }) {
    if (!featurePerimeter.enableJumpDiffCenter() || view.isReviewOpen) return
    if (alignedDiff === view.currentDiff || !view.currentDiffAnnotations.includes(id)) return
    alignedDiff = view.currentDiff
    await nextTick()
    alignment.syncPDFViewerPositionByDiffControlBar()
  }

  return { setDocSize, updateDocsSize, holdPage, onPageRendered, onAnnotationRendered, markRelineOnNextPageRendered }
}
