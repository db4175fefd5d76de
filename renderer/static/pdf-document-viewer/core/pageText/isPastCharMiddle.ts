import { getRectCenter, isPointInRect, type Point, type Rect } from '../viewerUtils'

/**
 * Whether a point at or near a character puts the caret after it rather than before it. That is the half on the side
 * of the `following` characters, which is the left one in Arabic.
 */
export function isPastCharMiddle(
  [left, top, right, bottom]: Readonly<Rect>,
  point: Readonly<Point>,
  xTolerance: number,
  yTolerance: number,
  following: readonly Readonly<Rect>[] = [],
): boolean {
  const reach: Rect = [left - xTolerance, top - yTolerance, right + xTolerance, bottom + yTolerance]
  // Accents stand over their letter, and the letters of a ligature share a box: neither tells the side.
  const next = following.map(getRectCenter).find(([x, y]) => y > top && y < bottom && (x < left || x > right))
  const depth = next && next[0] < left ? right - point[0] : point[0] - left
  return isPointInRect(reach, point) && depth > (right - left) / 2
}
