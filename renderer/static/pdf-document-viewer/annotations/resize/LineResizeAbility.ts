import { getDistance, type Point, type Rect, type ResizePoint, setAttributes } from '@viewer/core/viewerUtils'
import { ResizeAbility, type ResizeContext, readHandlePosition } from './ResizeAbility'

export const LINE_RESIZE_POINTS: readonly ResizePoint[] = [
  { customClass: 'resize-point-start', position: [0, 0] },
  { customClass: 'resize-point-end', position: [1, 1] },
]

export interface LineResizeContext extends ResizeContext {
  /** Start, then end, in pixels of the layer. */
  lineCoordinates: Rect
}

function isStart([fx, fy]: Readonly<Point>): boolean {
  return fx === 0 && fy === 0
}

/** Two handles, one for each end of a line. It reports the line's ends instead of an outline. */
export class LineResizeAbility extends ResizeAbility<LineResizeContext> {
  #lineCoordinates: Rect = [0, 0, 0, 0]

  override setup(): LineResizeContext {
    const context = super.setup()
    this.#lineCoordinates = context.lineCoordinates
    return context
  }

  override resize(x: number, y: number, point: Readonly<Point> = [1, 1]): void {
    const [x1, y1, x2, y2] = this.#lineCoordinates
    this.#lineCoordinates = isStart(point) ? [x, y, x2, y2] : [x1, y1, x, y]
  }

  /** A handle sits just beyond its end, where it hides neither the line nor its arrow. */
  override updateCirclePosition(circle: SVGCircleElement): void {
    const { lineCoordinates, outline } = this.config.getContext()
    const [x1, y1, x2, y2] = lineCoordinates
    const length = getDistance(x1, y1, x2, y2)
    const reach = length > 0 ? Number(circle.getAttribute('r')) / length : 0
    const dx = (x2 - x1) * reach
    const dy = (y2 - y1) * reach
    const [cx, cy] = isStart(readHandlePosition(circle)) ? [x1 - dx, y1 - dy] : [x2 + dx, y2 + dy]
    setAttributes(circle, { cx, cy, transform: `translate(${-outline[0]},${-outline[1]})` })
  }

  override handleUpdate(): void {
    this.config.onDimensionsUpdated(this.#lineCoordinates)
  }

  protected override locateHandle(point: Readonly<Point>): Point {
    const [x1, y1, x2, y2] = this.#lineCoordinates
    return isStart(point) ? [x1, y1] : [x2, y2]
  }
}
