import type { Point } from '@viewer/core/viewerUtils'
import { PROOFREAD_MARK_STYLE } from './markStyle'

export type Corner = `${'top' | 'bottom'}-${'left' | 'right'}`

/** A new stroke begins at the point, a straight line leads to it, or the stroke turns there as that corner of a box. */
export type PathPoint = [step: 'moveTo' | 'lineTo' | Corner, x: number, y: number]

/** How far outside its corner, on each axis, a curve's control point lies: it makes the curve a little fuller. */
const BULGE = 1

/** Strokes run from left to right: into a left corner upright, into a right one level. */
export function getCornerCurve([x, y]: Point, corner: Corner, size: number) {
  const isLeft = corner.endsWith('left')
  const [inwardX, inwardY] = [isLeft ? 1 : -1, corner.startsWith('top') ? 1 : -1]
  const level: Point = [x + inwardX * size, y]
  const upright: Point = [x, y + inwardY * size]
  return {
    startPoint: isLeft ? upright : level,
    ctrlPoint: [x - inwardX * BULGE, y - inwardY * BULGE],
    endPoint: isLeft ? level : upright,
  }
}

export function toPathData(
  points: readonly PathPoint[],
  arcOffset: number = PROOFREAD_MARK_STYLE.ARC_POINT_OFFSET,
): string {
  const commands = points.map(([step, x, y]) => {
    if (step === 'moveTo') return `M${x} ${y}`
    if (step === 'lineTo') return `L${x} ${y}`
    const { startPoint, ctrlPoint, endPoint } = getCornerCurve([x, y], step, arcOffset)
    return `L${startPoint.join(' ')} Q${ctrlPoint.join(' ')} ${endPoint.join(' ')}`
  })
  return commands.join(' ')
}
