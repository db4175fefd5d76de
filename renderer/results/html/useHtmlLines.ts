import { findActiveIcon } from '@/comparison/control-bar/findActiveIcon'
import { htmlLinePoints } from '@/comparison/html-viewer/htmlLinePoints'
import { LineLayer } from '@/comparison/lines/LineLayer'
import { LineColors } from '@/session/api/highlightColors'
import type { Side } from '@/session/protocol/DiffRecord'
import { EXTRA_DIFF_TYPE } from '@/store/differenceTypes'
import type { HtmlDiffItem } from '@/store/formatDiff'
import type { HtmlResultParts } from './HtmlResultParts'

/** The two lines from the current difference to its icon. Their layer goes with the page's root element. */
export function useHtmlLines({ root, panes, strip }: HtmlResultParts, currentDiff: () => HtmlDiffItem | undefined) {
  let layer: LineLayer | undefined

  function renderSVGContainer() {
    layer?.dispose()
    layer = root.value ? new LineLayer(root.value) : undefined
  }

  function renderSVGPolyline(side: Side) {
    const [diff, icon] = [currentDiff(), findActiveIcon(strip.value?.$el)]
    const anchor = diff && panes[side].value?.getDiffLineAnchorElement(diff.id)
    if (!diff || !icon || !anchor) return layer?.clearSide(side)
    const points = htmlLinePoints(side, anchor, icon.getBoundingClientRect())
    layer?.drawSide(side, points, diff.type === EXTRA_DIFF_TYPE.EQUAL ? LineColors.equal : LineColors.default)
  }

  return { renderSVGContainer, renderSVGPolyline, clearSVGPolyline: () => layer?.clear() }
}
