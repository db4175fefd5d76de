import { computed, onScopeDispose, watch } from 'vue'
import { EventBus } from '@/base/EventBus'
import type { Side } from '@/session/protocol/DiffRecord'
import type { RecheckItem } from '@/store/modules/repeatCheck/RecheckItem'
import { store } from '@/store/store'
import type { PageAnnotations } from './document-viewer/PageAnnotation'
import { groupByPage, toBoxMark } from './marks/buildPageAnnotations'
import { SIDES } from './ShownDiff'
import { createPlacing } from './selection/createPlacing'
import type { DifferenceSelection } from './selection/useDifferenceSelection'
import type { CompareView } from './useCompareView'
import { useRecheckRoute } from './useRecheckRoute'
import type { ViewLines } from './useViewLines'

/** A document is moved by this share of the mark's distance from the top of its page, which leaves text above it. */
const JUMP_SHARE = 0.7

/**
 * The review of a repeat check's key elements. It shows one item in place of the current repeat point: on both
 * documents or, for a finding within one of them, on that one alone in the left column.
 */
export function useRecheck(view: CompareView, selection: DifferenceSelection, lines: ViewLines) {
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

  /** For each column that shows the item: the side of the item that it shows. */
  function shownSides(): [column: Side, side: Side][] {
    if (view.loneDocument) return [['left', view.loneDocument.annotationSeat]]
    return [
      ['left', 'left'],
      ['right', 'right'],
    ]
  }

  function bringOnScreen(item: RecheckItem, columns: readonly Side[] = SIDES) {
    for (const [column, side] of shownSides()) {
      const [viewer, container, firstBox] = [
        view.pdfViewers[column],
        view.scrollContainers[column],
        item[`${side}FirstBox`],
      ]
      if (!viewer || !container || !firstBox || !columns.includes(column)) continue
      // A jump goes to the page's left edge, where neither the reader nor the item need be.
      const { scrollLeft } = container
      viewer.jumpToPage(firstBox.page, [0, JUMP_SHARE * firstBox.outline[1]])
      container.scrollLeft = scrollLeft
      viewer.revealSideways(firstBox)
      scrollTo(container, container.scrollTop)
      // The other pages get their marks when they are drawn.
      viewer.refreshPageAnnotations(viewer.getRenderedPages())
    }
  }

  const shownItem = () => (view.documentReady.left && view.documentReady.right ? view.reviewedItem : undefined)

  // Before the render, which tells the viewers the marks that are current; after it they can draw them.
  watch([() => view.isReviewOpen, shownItem], ([isOpen, item]) => {
    if (!isOpen) return
    selection.resetDiffDisplay()
    view.temporaryDiffIndex = -1
    if (item) view.currentDiffAnnotations = shownSides().flatMap(([, side]) => item[`${side}Boxes`].map(({ id }) => id))
  })
  watch(
    shownItem,
    (item) => {
      if (!item) return
      bringOnScreen(item)
      lines.refreshDefaultSvgPolyLine()
    },
    { flush: 'post' },
  )

  // Until it has been loaded, a page is taken to be as large as the first. The reader may have gone elsewhere by then.
  for (const changed of SIDES) {
    watch(
      () => view.docSizes[changed],
      () => {
        const [item, container] = [shownItem(), view.scrollContainers[changed]]
        if (item && container && isAsPlaced(container)) bringOnScreen(item, [changed])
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
