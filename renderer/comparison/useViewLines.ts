import { watch } from 'vue'
import type { Side } from '@/session/protocol/DiffRecord'
import { findActiveIcon } from './control-bar/findActiveIcon'
import { htmlLinePoints } from './html-viewer/htmlLinePoints'
import { bentLinePoints } from './lines/bentLinePoints'
import { recheckLinePoints } from './lines/recheckLinePoints'
import { usePolyline } from './lines/usePolyline'
import { SIDES } from './ShownDiff'
import type { CompareView } from './useCompareView'

export type ViewLines = ReturnType<typeof useViewLines>

/** The two lines from the current difference to its icon, each drawn in the way that suits its side's viewer. */
export function useViewLines(view: CompareView) {
  const polyline = usePolyline(view)

  function renderSVGPolyline(side: Side) {
    if (view.isReviewOpen) renderRecheckPolyline()
    else if (view.isOnlyShowDiffs) renderOnlyDiffSVGPolyline(side)
    else if (view.htmlViewers[side]) renderHTMLViewerSVGPolyline(side)
    else polyline.renderSVGPolyline(side)
  }

  /** During the review of key elements its one line takes the place of both. */
  function renderRecheckPolyline() {
    const points = recheckLinePoints(view)
    if (points) polyline.renderSVGPolylineByPoints(points)
    else polyline.clearSVGPolyline()
  }

  function renderOnlyDiffSVGPolyline(side: Side) {
    const icon = findActiveIcon(view.onlyDiffControlsBar)
    const picture = view.currentDiff && view.pdfViewers[side]?.onlyDiffPane?.getDiffDom(view.currentDiff.id)
    if (!icon || !picture) return polyline.clearSVGPolylineBySide(side)
    polyline.drawStripLine(side, bentLinePoints(side, picture.getBoundingClientRect(), icon.getBoundingClientRect()))
  }

  function renderHTMLViewerSVGPolyline(side: Side) {
    const icon = findActiveIcon(view.diffControlsBar)
    if (!icon || !view.currentDiffItem) return polyline.clearSVGPolylineBySide(side)
    const { id } = view.currentDiffItem
    const anchor = view.htmlViewers[side]?.getDiffLineAnchorElement(id)
    if (anchor) {
      polyline.drawStripLine(side, htmlLinePoints(side, anchor, icon.getBoundingClientRect()))
    } else {
      polyline.clearSVGPolylineBySide(side)
      console.warn('Anchor not found for diff:', id)
    }
  }

  function refreshDefaultSvgPolyLine() {
    for (const side of SIDES) renderSVGPolyline(side)
  }

  // Ignoring the current difference greys its lines.
  watch(() => view.ignoreIds, refreshDefaultSvgPolyLine, { flush: 'post' })

  return { ...polyline, renderSVGPolyline, refreshDefaultSvgPolyLine }
}
