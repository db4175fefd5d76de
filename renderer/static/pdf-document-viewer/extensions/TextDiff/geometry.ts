import { getPointsBoundingRect, isRectIntersecting, type Point, type Rect } from '@viewer/core/viewerUtils'
import { sumBy } from 'lodash-es'

type Segment = [from: Point, to: Point]

export function getOverlapArea(a: Rect, b: Rect): number {
  const width = Math.min(a[2], b[2]) - Math.max(a[0], b[0])
  const height = Math.min(a[3], b[3]) - Math.max(a[1], b[1])
  return Math.max(width, 0) * Math.max(height, 0)
}

export function getTotalOverlapArea(rect: Rect, others: readonly Rect[]): number {
  return sumBy(others, (other) => getOverlapArea(rect, other))
}

/** Rects that only share an edge do not overlap. */
export function hasRectsOverlap(a: readonly Rect[], b: readonly Rect[]): boolean {
  return a.some((rect) => b.some((other) => isRectIntersecting(rect, other)))
}

export function isPointOnPolyline(point: Point, polyline: readonly Point[], tolerance = 3): boolean {
  return toSegments(polyline).some((segment) => isPointOnSegment(point, segment, tolerance))
}

export function isPolylineCrossingRects(polyline: readonly Point[], rects: readonly Rect[]): boolean {
  return toSegments(polyline).some((segment) => rects.some((rect) => isSegmentCrossingRect(segment, rect)))
}

/** Whether horizontal runs of the two lie on each other, whichever way they lead. */
export function isPolylinesOverlapping(a: readonly Point[], b: readonly Point[]): boolean {
  const others = getHorizontalRuns(b)
  return getHorizontalRuns(a).some(([left, y, right]) =>
    others.some((other) => other[1] === y && other[0] <= right && left <= other[2]),
  )
}

function toSegments(points: readonly Point[]): Segment[] {
  return points.slice(1).map((point, position) => [points[position], point])
}

function getHorizontalRuns(polyline: readonly Point[]): Rect[] {
  return toSegments(polyline)
    .filter(([from, to]) => from[1] === to[1])
    .map(getPointsBoundingRect)
}

/** The height at `x` of the line through a segment that is not vertical. */
function getLineY([[x1, y1], [x2, y2]]: Segment, x: number): number {
  return y1 + ((y2 - y1) / (x2 - x1)) * (x - x1)
}

function isPointOnSegment([x, y]: Point, segment: Segment, tolerance: number): boolean {
  const [left, top, right, bottom] = getPointsBoundingRect(segment)
  if (left === right) return Math.abs(x - left) <= tolerance && top <= y && y <= bottom
  return left <= x && x <= right && Math.abs(getLineY(segment, x) - y) <= tolerance
}

function isSegmentCrossingRect(segment: Segment, [x1, y1, x2, y2]: Rect): boolean {
  const [left, top, right, bottom] = getPointsBoundingRect(segment)
  if (bottom < y1 || top > y2 || right < x1 || left > x2) return false
  if (left === right) return true
  const heights = [getLineY(segment, x1), getLineY(segment, x2)]
  return Math.max(...heights) >= y1 && Math.min(...heights) <= y2
}
