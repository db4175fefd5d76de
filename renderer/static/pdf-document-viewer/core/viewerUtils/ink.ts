import { getPointsBoundingRect, type Point, type Rect, type XYPoint } from './geometry'

export function getInkListsBoundingRect(strokes: readonly (readonly XYPoint[])[]): Rect {
  return getPointsBoundingRect(strokes.flat().map(({ x, y }): Point => [x, y]))
}

/** SVG path data of straight segments through the points, which is how an exported PDF shows them too. */
export function getInkPathData(stroke: readonly XYPoint[]): string {
  // a segment without length still gets its round caps, so a single tap shows as a dot
  const points = stroke.length === 1 ? [...stroke, ...stroke] : stroke
  return points.map(({ x, y }, index) => `${index === 0 ? 'M' : 'L'} ${x} ${y}`).join(' ')
}
