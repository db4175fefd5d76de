import { boxAround, centerX, centerY, heightOf, widthOf } from '../../boxes'
import type { Box } from '../../PageLayout'
import { isLine, type PaintedPath, SEGMENT_SIZE } from '../../PaintedPath'

/** What can be seen of a painted path. */
export interface Shape {
  path: PaintedPath
  /** Like those of a path. */
  segments: Float32Array
  /** Around its points. */
  box: Box
  fill?: readonly number[]
  stroke?: readonly number[]
}

/** Shapes that belong together. */
export interface ShapeGroup {
  box: Box
  shapes: Shape[]
}

export const toGroup = (shapes: Shape[]): ShapeGroup => ({ box: boxAround(shapes), shapes })

// In points.
export const MAX_RULE_THICKNESS = 5.6
/** So far in from its edge a broken border is still drawn: browsers cut broad dashes to the border's own width. */
const MAX_BORDER_WIDTH = 6
/** The middle of a round corner stays this share of the shape's width away from its edges; a circle is all corners. */
const MAX_ROUNDING = 0.15
/** The rise of a line that is meant to be level. */
const MAX_SLOPE = 0.1

const shortSide = (box: Box) => Math.min(widthOf(box), heightOf(box))
export const longSide = (box: Box) => Math.max(widthOf(box), heightOf(box))
/** A rule, a row of dots or dashes, an underline. */
export const isThin = (box: Box) => shortSide(box) <= MAX_RULE_THICKNESS && longSide(box) > 3 * shortSide(box)

function everyPoint({ shapes }: ShapeGroup, holds: (x: number, y: number) => boolean): boolean {
  for (const { segments } of shapes) {
    for (let at = 0; at < segments.length; at += 2) if (!holds(segments[at], segments[at + 1])) return false
  }
  return true
}

/** Whether nothing lies inside the border of the box, whose corners may be round. */
export function isFrame(group: ShapeGroup): boolean {
  const [left, top, right, bottom] = group.box
  const width = shortSide(group.box)
  const reach = Math.max(MAX_ROUNDING * width, Math.min(width / 3, MAX_BORDER_WIDTH))
  return everyPoint(group, (x, y) => Math.min(x - left, right - x, y - top, bottom - y) <= reach)
}

/** A circle or an ellipse, which may be a ring. */
export function isRound(shape: Shape): boolean {
  const [x0, y0] = [centerX(shape.box), centerY(shape.box)]
  const [a, b] = [widthOf(shape.box) / 2, heightOf(shape.box) / 2]
  return everyPoint(toGroup([shape]), (x, y) => {
    const distance = Math.hypot((x - x0) / a, (y - y0) / b)
    return distance > 0.7 && distance < 1.05
  })
}

/** Whether it is made of level and upright lines. */
export function isStraight({ segments }: Shape): boolean {
  for (let at = 0; at < segments.length; at += SEGMENT_SIZE) {
    const across = Math.abs(segments[at] - segments[at + 4])
    const down = Math.abs(segments[at + 1] - segments[at + 5])
    if (Math.min(across, down) > Math.min(MAX_SLOPE * Math.max(across, down) + 0.05, 1)) return false
    if (!isLine(segments, at) && Math.max(across, down) > 1) return false
  }
  return true
}

/** Whether it can be a rule, a border or shading. */
export const isPlain = (shape: Shape) =>
  isThin(shape.box) || isStraight(shape) || (isFrame(toGroup([shape])) && !isRound(shape))
