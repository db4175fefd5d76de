import type { Point } from '@viewer/core/viewerUtils'

export type PolyShape = SVGPolylineElement | SVGPolygonElement

/** With `changedIndex`, and as many points as before, only that point is written: this runs at every pointer move. */
export function drawPoints(shape: PolyShape, points: readonly Point[], transform: string, changedIndex?: number): void {
  shape.setAttribute('transform', transform)
  if (changedIndex === undefined || shape.points.numberOfItems !== points.length) {
    shape.setAttribute('points', points.join(' '))
    return
  }
  const point = shape.points.getItem(changedIndex)
  point.x = points[changedIndex][0]
  point.y = points[changedIndex][1]
}
