import { getRectCenter, isPointInRect, type Point, type Rect } from '../viewerUtils'

/**
 * Whether a point at or near a character puts the caret after it rather than before it. That is the half on the side
 * of the `following` characters, which is the left one in Arabic, and the lower or upper one in a vertical line.
 */
export function isPastCharMiddle(
  [left, top, right, bottom]: Readonly<Rect>,
  point: Readonly<Point>,
  xTolerance: number,
  yTolerance: number,
  following: readonly Readonly<Rect>[] = [],
): boolean {
  const reach: Rect = [left - xTolerance, top - yTolerance, right + xTolerance, bottom + yTolerance]
  if (!isPointInRect(reach, point)) return false
  const centers = following.map(getRectCenter)
  // The line feed too stands where the line goes on, so this is no horizontal line of a single character.
  const [x, y] = centers[0] ?? [left, top]
  const isVertical = x > left && x < right && (y < top || y > bottom)
  if (isVertical) return (y > bottom ? point[1] - top : bottom - point[1]) > (bottom - top) / 2
  // Accents stand over their letter, and the letters of a ligature share a box: neither tells the side.
  const next = centers.find(([x, y]) => y > top && y < bottom && (x < left || x > right))
  const depth = next && next[0] < left ? right - point[0] : point[0] - left
  return depth > (right - left) / 2
}
