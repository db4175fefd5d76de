import type { Quadrilateral } from '@viewer/core/annotationRecords'
import type { Point, Rect } from '@viewer/core/viewerUtils'
import type { PageInfo } from '../PageInfo'

/**
 * The corners of runs of text, in points of the unrotated page: first the two along the top of the text, then the two
 * along its foot, where an underline goes. A page's own rotation is taken to be what brings its text upright.
 */
export function getQuadPoints(
  rects: readonly Rect[],
  { rotation, viewport }: { rotation: PageInfo['rotation']; viewport: { rotation: number } },
): Quadrilateral[] {
  const quarterTurns = ((viewport.rotation - rotation + 360) % 360) / 90
  return rects.map(([x1, y1, x2, y2]) => {
    const topLeft: Point = [x1, y1]
    const topRight: Point = [x2, y1]
    const bottomLeft: Point = [x1, y2]
    const bottomRight: Point = [x2, y2]
    const orders = [
      [topLeft, topRight, bottomLeft, bottomRight],
      [topLeft, bottomLeft, topRight, bottomRight],
      [bottomRight, bottomLeft, topRight, topLeft],
      [topRight, bottomRight, topLeft, bottomLeft],
    ]
    return orders[quarterTurns].map(([x, y]) => ({ x, y }))
  })
}
