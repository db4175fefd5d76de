import { getBoundingRect, type Rect } from '@viewer/core/viewerUtils'
import type { Quadrilateral } from '@viewer/index'

export { ptToPx } from '@viewer/core/viewerUtils'

/** The height or width, in points, that an outline without one gains so that it can be seen. */
const VISIBLE_SIZE = 6

type Boxed = { box: Readonly<Rect> }

/** The box around all characters; empty without any. */
export function mergeCharBoxes(chars: readonly Boxed[]): Rect | [] {
  return chars.length ? getBoundingRect(chars.map(({ box }) => box)) : []
}

export function expandPoints(chars: readonly Boxed[]): Quadrilateral[] {
  return chars.map(({ box: [x1, y1, x2, y2] }) => [
    { x: x1, y: y1 },
    { x: x2, y: y1 },
    { x: x1, y: y2 },
    { x: x2, y: y2 },
  ])
}

/** A flat outline grows up and down, a thin one to the right. */
export function formatOutline([x1, y1, x2, y2]: Readonly<Rect>): Rect {
  const rise = y2 - y1 < 1 ? VISIBLE_SIZE / 2 : 0
  return [x1, y1 - rise, x2 - x1 < 1 ? x2 + VISIBLE_SIZE : x2, y2 + rise]
}

export function widenOutline([x1, y1, x2, y2]: Readonly<Rect>, margin: number): Rect {
  return [x1 - margin, y1 - margin, x2 + margin, y2 + margin]
}
