import { computed, onScopeDispose, watch } from 'vue'
import { EventBus } from '@/base/EventBus'
import type { Side } from '@/session/protocol/DiffRecord'
import type { RecheckItem } from '@/store/modules/repeatCheck/RecheckItem'
import { store } from '@/store/store'
import type { PageAnnotations } from './document-viewer/PageAnnotation'
import { groupByPage, toBoxMark } from './marks/buildPageAnnotations'
import { SIDES } from './ShownDiff'
import { bindTo } from './selection/bindTo'
import { createPlacing } from './selection/createPlacing'
import type { DifferenceSelection } from './selection/useDifferenceSelection'
import type { CompareView } from './useCompareView'
import type { DocumentLayout } from './useDocumentLayout'
import { useRecheckRoute } from './useRecheckRoute'
import type { ViewLines } from './useViewLines'

/** A document is moved by this share of the mark's distance from the top of its page, which leaves text above it. */
const JUMP_SHARE = 0.7

/**
 * The review of a repeat check's key elements. It shows one item in place of the current repeat point: on both
 * documents or, for a finding within one of them, on that one alone in the left column.
 */
export function useRecheck(
  view: CompareView,
  selection: DifferenceSelection,
  layout: DocumentLayout,
  lines: ViewLines,
) {
  const { scrollTo, isAsPlaced } = createPlacing()
  onScopeDispose(
    EventBus.on('change-custom-annotation', (item) => {
      view.showCustomAnnotions = item
    }),
  )
  onScopeDispose(EventBus.on('refresh-recheck-line', () => view.isReviewOpen && lines.refreshDefaultSvgPolyLine()))

  /** What the lone document is marked with, in place of all that the left one has. */
  const loneAnnotations = computed((): PageAnnotations | undefined => {
    if (!view.loneDocument) return undefined
    const boxes = view.reviewedItem?.[`${view.loneDocument.annotationSeat}Boxes`] ?? []
    return groupByPage(boxes.map((box) => toBoxMark(box, box.type, box)))
  })

  /** The side of the item that a column shows. */
  function sideIn(column: Side): Side | undefined {
    if (!view.loneDocument) return column
    return column === 'left' ? view.loneDocument.annotationSeat : undefined
  }

  function placeIn(column: Side, item: RecheckItem) {
    const side = sideIn(column)
    return side && item[`${side}FirstBox`]
  }

  function bringOnScreen(column: Side, item: RecheckItem) {
    const [viewer, container, place] = [view.pdfViewers[column], view.scrollContainers[column], placeIn(column, item)]
    if (!viewer || !container || !place) return
    // A jump goes to the page's left edge, where neither the reader nor the item need be.
    const { scrollLeft } = container
    viewer.jumpToPage(place.page, [0, JUMP_SHARE * place.outline[1]])
    container.scrollLeft = scrollLeft
    viewer.revealSideways(place)
    // Low on a large drawing, more is left above it than the viewer holds.
    const [mark, pane] = [viewer.locateMark(place), container.getBoundingClientRect()]
    if (mark && mark.bottom > pane.bottom) container.scrollTop += Math.max(0, mark.top - pane.top - pane.height / 2)
    scrollTo(container, container.scrollTop)
    // The other pages get their marks when they are drawn.
    viewer.refreshPageAnnotations(viewer.getRenderedPages())
  }

  /** Whether a column that was given another width, and so another zoom, still shows the item. */
  function isInResizedPane(column: Side, item: RecheckItem): boolean {
    const [viewer, place] = [view.pdfViewers[column], placeIn(column, item)]
    const mark = place && viewer?.locateMark(place)
    const pane = view.scrollContainers[column]?.getBoundingClientRect()
    return Boolean(mark && pane && viewer?.isFitted() && mark.bottom > pane.top && mark.top < pane.bottom)
  }

  const shownItem = () => (view.documentReady.left && view.documentReady.right ? view.reviewedItem : undefined)

  // Before the render, which tells the viewers the marks that are current; after it they can draw them.
  watch([() => view.isReviewOpen, shownItem], ([isOpen, item]) => {
    if (!isOpen) return
    selection.resetDiffDisplay()
    view.temporaryDiffIndex = -1
    if (!item) return
    const marks = SIDES.map(sideIn).flatMap((side) => (side ? item[`${side}Boxes`] : []))
    view.currentDiffAnnotations = marks.map(({ id }) => id)
  })
  watch(
    shownItem,
    (item) => {
      if (!item) return
      for (const column of SIDES) bringOnScreen(column, item)
      lines.refreshDefaultSvgPolyLine()
    },
    { flush: 'post' },
  )

  for (const column of SIDES) {
    // Asked at once: a document that becomes shorter takes a reader at its end back to where the item was put.
    bindTo(
      () => view.scrollContainers[column],
      (on, container) => on('scroll', () => view.isReviewOpen && isAsPlaced(container)),
    )
    // Until it has been loaded, a page is taken to be as large as the first.
    watch(
      () => view.docSizes[column],
      (size, before) => {
        const [item, container] = [shownItem(), view.scrollContainers[column]]
        if (!item || !container) return
        const isZoomed = size.scale !== before.scale
        if (isZoomed ? isInResizedPane(column, item) : isAsPlaced(container)) bringOnScreen(column, item)
        else if (!isZoomed) layout.holdPage(column, before)
      },
      { flush: 'post' },
    )
  }

  /** Back to the repeat point that was chosen meanwhile, else to the current one, else to the first. */
  function endReview() {
    view.showCustomAnnotions = undefined
    store.dispatch('repeatCheckModule/resetRecheckData')
    selection.resetDiffDisplay()
    if (view.temporaryDiffIndex < 0) view.temporaryDiffIndex = Math.max(view.currentDiffIndex, 0)
    selection.refreshDiffControlBarActiveAndSvgPolyline()
  }
  watch(
    () => view.isReviewOpen,
    (isOpen) => isOpen || endReview(),
    { flush: 'post' },
  )

  return { loneAnnotations, ...useRecheckRoute(() => view.isReviewOpen) }
}
