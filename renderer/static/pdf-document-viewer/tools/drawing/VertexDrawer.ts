import { PolygonWidget } from '@viewer/annotations/poly/PolygonWidget'
import { PolyLineWidget } from '@viewer/annotations/poly/PolyLineWidget'
import { isPointInRects, POLYGON_CLOSURE_SIZE, type Point } from '@viewer/core/viewerUtils'
import { WidgetDrawer } from './WidgetDrawer'

const SECONDARY_BUTTON = 2

function isInClosureArea({ vertices: [[x, y]] }: PolygonWidget, point: Point): boolean {
  return isPointInRects(point, [[x, y, x, y]], POLYGON_CLOSURE_SIZE / 2)
}

/**
 * Draws polylines and polygons: a press adds a vertex and a right press takes one back. A double click ends the
 * shape, and so does a press on a polygon's first vertex.
 */
export class VertexDrawer extends WidgetDrawer {
  get #shape(): PolyLineWidget | null {
    return this.currentDrawing instanceof PolyLineWidget ? this.currentDrawing : null
  }

  override async onMousedown(event: MouseEvent): Promise<void> {
    if (event.button === SECONDARY_BUTTON) this.#undoVertex()
    if (!this.canHandleEvent(event) || event.metaKey) return
    const shape = this.#shape
    if (!shape) return this.startDrawing(event, 'dblclick')

    const point = this.getPoint(event, shape.pageNumber)
    if (!(shape instanceof PolygonWidget && isInClosureArea(shape, point))) shape.addVertex(...point)
    else if (shape.canClose) await this.drawingEnd()
  }

  #undoVertex(): void {
    const shape = this.#shape
    if (!shape) return
    shape.undoVertex()
    document.addEventListener('contextmenu', (event) => event.preventDefault(), {
      once: true,
      signal: this.lifetime.signal,
    })
    if (!shape.destroyed) return
    this.stopDrawing()
    this.session?.close()
  }
}
