import { throttle } from 'lodash-es'
import { onScopeDispose } from 'vue'
import type { Side } from '@/session/protocol/DiffRecord'
import { SIDES } from '../ShownDiff'
import type { CompareView } from '../useCompareView'
import type { ViewLines } from '../useViewLines'
import { bindTo } from './bindTo'
import type { Alignment } from './useAlignment'
import { isWheelJumpOn, useWheelStep } from './useWheelStep'

/** In milliseconds. */
const ALIGNMENT_INTERVAL = 1000 / 60

/**
 * Who follows whom: the strip leads both documents; the left document leads the strip while the user is at it; the
 * right document leads nothing. The lines follow all three.
 */
export function useScrollCoupling(
  view: CompareView,
  alignment: Alignment,
  lines: ViewLines,
  select: (index: number) => unknown,
) {
  const diffRendering = () => view.awaitsPage.left || view.awaitsPage.right
  /** A zoom scrolls the document too, before the strip has been laid out for it. */
  const isLeftZoomNew = () => view.pdfViewers.left?.getScale() !== view.docSizes.left.scale
  const blurPageField = () => view.pdfViewers.left?.getPageField()?.blur()

  const alignDocuments = throttle(() => {
    if (!diffRendering()) alignment.syncPDFViewerPositionByDiffControlBar()
  }, ALIGNMENT_INTERVAL)
  const gotoNextDiff = useWheelStep(() => view.currentDiffIndex, select)
  onScopeDispose(alignDocuments.cancel)

  function scrollDiffControlsBar() {
    if (view.isReviewOpen) return
    if (!view.isScrollLeftViewer && !diffRendering()) alignDocuments()
    lines.refreshDefaultSvgPolyLine()
  }

  /** A page that is slow to come, or never comes, must not hold the user's own scrolling up. */
  function stopAwaitingPages() {
    for (const side of SIDES) view.awaitsPage[side] = false
  }

  /** A search or the way to a comment has moved a document. */
  function followDocument(side: Side) {
    stopAwaitingPages()
    if (side === 'left' && !view.isReviewOpen) alignment.followLeftDocument()
    lines.refreshDefaultSvgPolyLine()
  }

  function setIsScrollLeftViewer() {
    view.isScrollLeftViewer = true
  }

  function endLeftLead() {
    view.isScrollLeftViewer = false
  }

  bindTo(
    () => view.root,
    (on) => {
      on('wheel', stopAwaitingPages)
      on('pointerdown', stopAwaitingPages)
    },
  )

  bindTo(
    () => view.scrollContainers.left,
    (on, container) => {
      // The pointer may have been resting there since before the document came.
      if (container.matches(':hover')) setIsScrollLeftViewer()
      // A finger never enters: it presses and scrolls, while the mouse may be resting elsewhere.
      for (const name of ['mouseenter', 'pointerdown', 'wheel'] as const) {
        on(name, () => {
          blurPageField()
          setIsScrollLeftViewer()
        })
      }
      on('mouseleave', endLeftLead)
      on('scroll', () => {
        const isLeading = view.isScrollLeftViewer && !view.isReviewOpen
        if (alignment.isAsPlaced(container) || !isLeading || diffRendering() || isLeftZoomNew()) {
          return lines.renderSVGPolyline('left')
        }
        alignment.followLeftDocument()
        lines.refreshDefaultSvgPolyLine()
      })
    },
  )

  bindTo(
    () => view.pdfViewers.left?.getPageField(),
    (on) => {
      on('focus', setIsScrollLeftViewer)
      on('blur', endLeftLead)
    },
  )

  bindTo(
    () => view.scrollContainers.right,
    (on) => on('scroll', () => lines.renderSVGPolyline('right')),
  )

  bindTo(
    () => view.diffControlsBar,
    (on, strip) => {
      on('scroll', () => {
        if (!alignment.isAsPlaced(strip) && !isWheelJumpOn()) scrollDiffControlsBar()
      })
      on('wheel', gotoNextDiff)
      for (const name of ['mouseenter', 'pointerdown', 'wheel'] as const) {
        on(name, () => {
          blurPageField()
          endLeftLead()
        })
      }
    },
  )

  return { scrollDiffControlsBar, setIsScrollLeftViewer, followDocument }
}
