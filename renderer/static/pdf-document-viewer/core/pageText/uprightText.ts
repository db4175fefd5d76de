import { charRectsToLineRects, type Rect, rotateRect } from '../viewerUtils'

// The content of a page with a rotation of its own, such as a scan, often lies on its side or upside down in the
// unrotated page. What reasons about left and right has to turn it first.

/** About the origin, which is enough to compare rectangles and to turn them back. */
export function turnRect(rect: Readonly<Rect>, rotation: number): Rect {
  return rotateRect({ width: 0, height: 0, rotation }, rect)
}

/** The turn that makes these consecutive characters read from left to right: the page's own rotation, or none. */
export function findUprightRotation(charRects: readonly Rect[], pageRotation: number): number {
  if (!pageRotation) return 0
  const countRuns = (rotation: number) => joinTurned(charRects, rotation, 0).length
  return countRuns(pageRotation) < countRuns(0) ? pageRotation : 0
}

/** The rectangles of the runs of text that these consecutive characters form, in the unrotated page. */
export function joinIntoLines(charRects: readonly Rect[], pageRotation: number): Rect[] {
  const rotation = findUprightRotation(charRects, pageRotation)
  return joinTurned(charRects, rotation).map((line) => turnRect(line, -rotation))
}

function joinTurned(charRects: readonly Rect[], rotation: number, minWidth?: number): Rect[] {
  const turned = charRects.map((rect) => turnRect(rect, rotation))
  return charRectsToLineRects(turned, undefined, undefined, minWidth)
}
