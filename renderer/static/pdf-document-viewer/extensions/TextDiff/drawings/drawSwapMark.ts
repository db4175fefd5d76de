import { isSameLine, type Rect } from '@viewer/core/viewerUtils'
import { PROOFREAD_MARK_STYLE } from './markStyle'
import { ProofreadMarkBuilder } from './ProofreadMarkBuilder'
import { type PathPoint, toPathData } from './toPathData'

/** Marks two texts to swap, given by their lines' rects. Without `between`, the second begins where the first ends. */
export function drawSwapMark(first: readonly Rect[], second: readonly Rect[], between?: readonly Rect[]): SVGElement[] {
  const grow = (rects: readonly Rect[]) => rects.map(ProofreadMarkBuilder.toFrameRect)
  const points = between
    ? traceDistant(grow(first), grow(between), grow(second))
    : traceNeighbours(grow(first), grow(second))
  // A full corner would reach beyond a narrow letter.
  const halfWidths = [...first, ...second].map(([left, , right]) => (right - left) / 2)
  const arcOffset = Math.min(PROOFREAD_MARK_STYLE.ARC_POINT_OFFSET, ...halfWidths)
  return [ProofreadMarkBuilder.createPathEle({ d: toPathData(points, arcOffset) })]
}

/** A way over the first text, down in the gap between the two, and on under the second. */
function traceNeighbours(first: Rect[], second: Rect[]): PathPoint[] {
  const last = first[first.length - 1]
  const [, top, right, bottom] = last
  const x = isSameLine(last, second[0]) ? Math.max(right, (right + second[0][0]) / 2) : right
  return [
    ...along('top', first),
    ['top-right', x, top],
    ['bottom-left', x, bottom],
    ...along('bottom', second, last),
    ['lineTo', second[second.length - 1][2], second[second.length - 1][3]],
  ]
}

/** Around the foot of the first text, over what lies between, and around the foot of the second. */
function traceDistant(first: Rect[], between: Rect[], second: Rect[]): PathPoint[] {
  const [firstEnd, betweenEnd, secondEnd] = [first, between, second].map((lines) => lines[lines.length - 1])
  const [left, top, , bottom] = first[0]
  return [
    ['moveTo', left, top],
    ['bottom-left', left, bottom],
    ...along('bottom', first, first[0]),
    ['bottom-right', firstEnd[2], firstEnd[3]],
    ['top-left', firstEnd[2], firstEnd[1]],
    ...along('top', between, firstEnd),
    ['top-right', betweenEnd[2], betweenEnd[1]],
    ['bottom-left', betweenEnd[2], betweenEnd[3]],
    ...along('bottom', second, betweenEnd),
    ['bottom-right', secondEnd[2], secondEnd[3]],
    ['lineTo', secondEnd[2], secondEnd[1]],
  ]
}

/**
 * Strokes along one edge of each line, of which the last is left for the caller to end. The first goes on from the
 * stroke before, if that has ended in the same line, `from`.
 */
function along(edge: 'top' | 'bottom', lines: readonly Rect[], from?: Rect): PathPoint[] {
  return lines.flatMap((line, position) => {
    const y = edge === 'top' ? line[1] : line[3]
    const points: PathPoint[] = []
    if (position > 0 || !from || !isSameLine(from, line)) points.push(['moveTo', line[0], y])
    if (position < lines.length - 1) points.push(['lineTo', line[2], y])
    return points
  })
}
