import { isPointInRect, type Point, type Rect } from '../viewerUtils'

/** Whether a point at or near a character puts the caret after it rather than before it. */
export function isPastCharMiddle(
  [left, top, right, bottom]: Readonly<Rect>,
  point: Readonly<Point>,
  xTolerance: number,
  yTolerance: number,
): boolean {
  const reach: Rect = [left - xTolerance, top - yTolerance, right + xTolerance, bottom + yTolerance]
  return isPointInRect(reach, point) && point[0] - left > (right - left) / 2
}
