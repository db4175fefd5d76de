import { charRectsToLineRects, getRectCenter, type Rect, rotateRect } from '../viewerUtils'

// The content of a page with a rotation of its own, such as a scan, often lies on its side or upside down in the
// unrotated page. What reasons about left and right has to turn it first.

/** About the origin, which is enough to compare rectangles and to turn them back. */
export function turnRect(rect: Readonly<Rect>, rotation: number): Rect {
  return rotateRect({ width: 0, height: 0, rotation }, rect)
}

/** The turn that makes these consecutive characters read from left to right: the page's own rotation, or none. */
export function findUprightRotation(charRects: readonly Rect[], pageRotation: number): number {
  if (!pageRotation) return 0
  return countSteps(charRects, pageRotation) > countSteps(charRects, 0) ? pageRotation : 0
}

/** How many of the characters stand to the right of the one before, rather than above or below it, once turned. */
function countSteps(charRects: readonly Rect[], rotation: number): number {
  const centers = charRects.map((rect) => getRectCenter(turnRect(rect, rotation)))
  return centers.filter(([x, y], index) => {
    const [beforeX, beforeY] = centers[index - 1] ?? [x, y]
    return x - beforeX > Math.abs(y - beforeY)
  }).length
}

/** The rectangles of the runs of text that these consecutive characters form, in the unrotated page. */
export function joinIntoLines(charRects: readonly Rect[], pageRotation: number): Rect[] {
  const rotation = findUprightRotation(charRects, pageRotation)
  const turned = charRects.map((rect) => turnRect(rect, rotation))
  return charRectsToLineRects(turned).map((line) => turnRect(line, -rotation))
}
