// Unless a function says otherwise: points of the unrotated page, origin top left, y downward.

export type Point = [x: number, y: number]
export type Rect = [x1: number, y1: number, x2: number, y2: number]

/** The form in which ink strokes and quadrilaterals store their points. */
export interface XYPoint {
  x: number
  y: number
}

export function getDistance(x1: number, y1: number, x2: number, y2: number): number {
  return Math.hypot(x2 - x1, y2 - y1)
}

export function isSameLine(a: Readonly<Rect>, b: Readonly<Rect>, tolerance = 3): boolean {
  return Math.abs(a[3] - b[3]) <= tolerance && Math.abs(a[1] - b[1]) <= tolerance
}

export function isAdjacentOnLine(prev: Readonly<Rect>, next: Readonly<Rect>, gap = 7, tolerance = 3): boolean {
  return Math.abs(next[0] - prev[2]) <= gap && isSameLine(prev, next, tolerance)
}

/** Edges count as inside. */
export function isPointInRect([x1, y1, x2, y2]: Readonly<Rect>, [x, y]: Readonly<Point>): boolean {
  return x1 <= x && x <= x2 && y1 <= y && y <= y2
}

export function isPointInRects(point: Readonly<Point>, rects: readonly Readonly<Rect>[], tolerance = 1): boolean {
  return rects.some(([x1, y1, x2, y2]) =>
    isPointInRect([x1 - tolerance, y1 - tolerance, x2 + tolerance, y2 + tolerance], point),
  )
}

/** Rects that only touch do not intersect. Both must be normalised. */
export function isRectIntersecting(a: Readonly<Rect>, b: Readonly<Rect>): boolean {
  return a[2] > b[0] && a[0] < b[2] && a[1] < b[3] && a[3] > b[1]
}

/** Whether more than the given shares of the width and of the height of `a` lie in `b`. */
export function isRectCovered(a: Readonly<Rect>, b: Readonly<Rect>, widthRatio = 0.7, heightRatio = 0.4): boolean {
  const width = Math.min(a[2], b[2]) - Math.max(a[0], b[0])
  const height = Math.min(a[3], b[3]) - Math.max(a[1], b[1])
  if (width <= 0 || height <= 0) return false
  return width / (a[2] - a[0]) > widthRatio && height / (a[3] - a[1]) > heightRatio
}

export function getRectCenter([x1, y1, x2, y2]: Readonly<Rect>): Point {
  return [(x1 + x2) / 2, (y1 + y2) / 2]
}

export function normalizeRect([x1, y1, x2, y2]: Readonly<Rect>): Rect {
  return [Math.min(x1, x2), Math.min(y1, y2), Math.max(x1, x2), Math.max(y1, y2)]
}

/** [0, 0, 0, 0] for no points. */
export function getPointsBoundingRect(points: readonly Readonly<Point>[]): Rect {
  const [firstX, firstY] = points[0] ?? [0, 0]
  const bounds: Rect = [firstX, firstY, firstX, firstY]
  for (const [x, y] of points) {
    bounds[0] = Math.min(bounds[0], x)
    bounds[1] = Math.min(bounds[1], y)
    bounds[2] = Math.max(bounds[2], x)
    bounds[3] = Math.max(bounds[3], y)
  }
  return bounds
}

/** [0, 0, 0, 0] for no rects. */
export function getBoundingRect(rects: readonly Readonly<Rect>[]): Rect {
  return getPointsBoundingRect(
    rects.flatMap(([x1, y1, x2, y2]): Point[] => [
      [x1, y1],
      [x2, y2],
    ]),
  )
}
