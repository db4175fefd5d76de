import type { Box, Direction } from './PageLayout'

/** Turns a box of the page into the frame in which text of that direction runs right and its lines follow downward. */
export function toReadingFrame(box: Box, direction: Direction): Box {
  if (direction === 0) return box
  const [x1, y1, x2, y2] = box
  if (direction === 1) return [y1, -x2, y2, -x1]
  return direction === 2 ? [-x2, -y2, -x1, -y1] : [-y2, x1, -y1, x2]
}

export function toPageFrame(box: Box, direction: Direction): Box {
  return toReadingFrame(box, ([0, 3, 2, 1] as const)[direction])
}

export function boxAround(items: readonly { box: Box }[]): Box {
  const around: Box = [Infinity, Infinity, -Infinity, -Infinity]
  for (const { box } of items) {
    around[0] = Math.min(around[0], box[0])
    around[1] = Math.min(around[1], box[1])
    around[2] = Math.max(around[2], box[2])
    around[3] = Math.max(around[3], box[3])
  }
  return around
}

/** `points` are x, y, x, y … */
export function boxAroundPoints(points: Float32Array): Box {
  const around: Box = [Infinity, Infinity, -Infinity, -Infinity]
  for (let at = 0; at < points.length; at += 2) {
    around[0] = Math.min(around[0], points[at])
    around[1] = Math.min(around[1], points[at + 1])
    around[2] = Math.max(around[2], points[at])
    around[3] = Math.max(around[3], points[at + 1])
  }
  return around
}

export function boxBetween(x1: number, y1: number, x2: number, y2: number): Box {
  return [Math.min(x1, x2), Math.min(y1, y2), Math.max(x1, x2), Math.max(y1, y2)]
}

/** What two boxes have in common. Its width or height is negative where they have nothing. */
export const sharedBox = (a: Box, b: Box): Box => [
  Math.max(a[0], b[0]),
  Math.max(a[1], b[1]),
  Math.min(a[2], b[2]),
  Math.min(a[3], b[3]),
]

/** The box from `from` to `to` points past the end of a character, as high as the character. */
export function boxAfter(box: Box, direction: Direction, from: number, to: number): Box {
  const [, top, end, bottom] = toReadingFrame(box, direction)
  return toPageFrame([end + from, top, end + to, bottom], direction)
}

export const widthOf = (box: Box) => box[2] - box[0]
export const heightOf = (box: Box) => box[3] - box[1]
export const areaOf = (box: Box) => widthOf(box) * heightOf(box)
export const centerX = (box: Box) => (box[0] + box[2]) / 2
export const centerY = (box: Box) => (box[1] + box[3]) / 2
export const holdsPoint = (box: Box, x: number, y: number) => x >= box[0] && x <= box[2] && y >= box[1] && y <= box[3]
export const holdsCenter = (box: Box, inner: Box) => holdsPoint(box, centerX(inner), centerY(inner))
