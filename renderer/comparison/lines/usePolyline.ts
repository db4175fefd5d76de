import { computed, onScopeDispose, shallowRef } from 'vue'
import type { Side } from '@/session/protocol/DiffRecord'
import { findActiveIcon } from '../control-bar/findActiveIcon'
import { blocksOf, boxesOf, firstBoxOf, isMainDocumentCheck, type ShownDiff } from '../ShownDiff'
import type { CompareView } from '../useCompareView'
import type { Edges, LinePoint } from './bentLinePoints'
import { type DrawnMarks, findDrawnMarks } from './findDrawnMarks'
import { LineLayer } from './LineLayer'
import { getLeftViewerWithControlBarPoints, getRightViewerWithControlBarPoints } from './marginLinePoints'

type LinedView = Pick<CompareView, 'root' | 'diffControlsBar' | 'scrollContainers' | 'currentDiff' | 'lineColor'>

/** The lines that join the current difference's marks to its icon. The view says when to draw them. */
export function usePolyline(view: LinedView) {
  const layer = shallowRef<LineLayer>()
  onScopeDispose(() => layer.value?.dispose())

  function renderSVGContainer() {
    layer.value?.dispose()
    layer.value = view.root ? new LineLayer(view.root) : undefined
  }

  /** The line of a PDF side. While there is nothing to join, the side keeps the line it has. */
  function renderSVGPolyline(side: Side) {
    const [viewer, diff, icon] = [view.scrollContainers[side], view.currentDiff, findActiveIcon(view.diffControlsBar)]
    if (!layer.value || !viewer || !diff || !icon) return
    const drawn = findLinedMarks(viewer, diff, side)
    if (!drawn) return

    const pane = viewer.getBoundingClientRect()
    const mark = unionOf(drawn.marks)
    const page = drawn.page.getBoundingClientRect()
    const iconRect = icon.getBoundingClientRect()
    // the mark of a zoomed page may run on under the strip: its line starts where it leaves the pane
    const points =
      side === 'left'
        ? getLeftViewerWithControlBarPoints(pane, page, { ...mark, right: Math.min(mark.right, pane.right) }, iconRect)
        : getRightViewerWithControlBarPoints(pane, page, { ...mark, left: Math.max(mark.left, pane.left) }, iconRect)
    if (points) drawStripLine(side, points)
  }

  function drawStripLine(side: Side, points: readonly LinePoint[]) {
    layer.value?.drawSide(side, points, view.lineColor)
  }

  function renderSVGPolylineByPoints(points: readonly LinePoint[] | undefined, color = 'red') {
    if (points) layer.value?.drawDirect(points, color)
  }

  return {
    svgContainerEl: computed(() => layer.value?.element),
    renderSVGContainer,
    renderSVGPolyline,
    drawStripLine,
    renderSVGPolylineByPoints,
    clearSVGPolyline: () => layer.value?.clear(),
    clearSVGPolylineBySide: (side: Side) => layer.value?.clearSide(side),
  }
}

/** A line ends at the marks on the page where the difference begins; for a finding, at the first of them. */
function findLinedMarks(viewer: Element, diff: ShownDiff, side: Side): DrawnMarks | undefined {
  const firstBox = firstBoxOf(diff, side)
  if (!firstBox) return undefined
  const boxes = [...boxesOf(diff, side), ...blocksOf(diff, side)]
  return findDrawnMarks(viewer, firstBox.page, isMainDocumentCheck(diff) ? boxes.slice(0, 1) : boxes)
}

function unionOf(elements: readonly Element[]): Edges {
  const rects = elements.map((element) => element.getBoundingClientRect())
  return {
    left: Math.min(...rects.map(({ left }) => left)),
    top: Math.min(...rects.map(({ top }) => top)),
    right: Math.max(...rects.map(({ right }) => right)),
    bottom: Math.max(...rects.map(({ bottom }) => bottom)),
  }
}
