import type { OutlineType } from '@viewer/core/viewerUtils'
import { createResizePoints, type Point, type Rect, type ResizePoint, setAttributes } from '@viewer/core/viewerUtils'
import { findAnnotationLayer, getPointInLayer, isMainButton, trackDrag } from '../trackDrag'

/** While local storage holds a value under this key, a handle follows the pointer's movement instead of its place. */
const FOLLOW_MOVEMENT_KEY = 'USE_OCR_LABEL_RESIZE'

function followsMovement(): boolean {
  try {
    return Boolean(localStorage.getItem(FOLLOW_MOVEMENT_KEY))
  } catch {
    // barred from its storage, as in a foreign page's frame
    return false
  }
}

export interface ResizeContext {
  outline: OutlineType
  resizePoints: readonly ResizePoint[]
}

export interface ResizeConfig<Context extends ResizeContext = ResizeContext> {
  /** The widget's SVG root, which receives the handles. */
  dom: SVGElement
  borderWidth?: number
  getContext(): Context
  /** Called at every pointer move of a drag. */
  onDimensionsUpdated(value: Rect): void
  onResizeDone(): void
}

/** Where a handle sits, as fractions of the outline's width and height. */
export function readHandlePosition(circle: SVGElement): Point {
  const [fx, fy] = (circle.dataset.position ?? '').split(',').map(Number)
  return [fx, fy]
}

/** Handles on a widget's outline, and the new outline that dragging one of them gives. */
export class ResizeAbility<Context extends ResizeContext = ResizeContext> {
  /** The outline being built by the current drag. Its sides may cross; the widget orders them. */
  outline: OutlineType = [0, 0, 0, 0]
  originalOutline: OutlineType = [0, 0, 0, 0]
  activated = false
  currentResizePoint?: Point
  #handles: SVGCircleElement[] = []

  constructor(readonly config: ResizeConfig<Context>) {}

  get container(): SVGElement {
    return this.config.dom
  }

  setup(): Context {
    const context = this.config.getContext()
    this.originalOutline = context.outline
    this.outline = context.outline
    return context
  }

  updateCirclePosition(circle: SVGCircleElement): void {
    const [x1, y1, x2, y2] = this.config.getContext().outline
    const [fx, fy] = readHandlePosition(circle)
    setAttributes(circle, { cx: Math.abs(x2 - x1) * fx, cy: Math.abs(y2 - y1) * fy })
  }

  enable(): void {
    this.disable()
    this.activated = true
    this.#handles = createResizePoints(this.setup().resizePoints, this.config.borderWidth)
    for (const handle of this.#handles) {
      handle.addEventListener('mousedown', (event) => this.#startResize(event, handle))
    }
    this.updatePoints()
    this.container.append(...this.#handles)
  }

  disable(): void {
    this.activated = false
    for (const handle of this.#handles.splice(0)) handle.remove()
    this.cleanup()
  }

  updatePoints(): void {
    for (const handle of this.#handles) this.updateCirclePosition(handle)
  }

  /** Moves the sides that meet at the dragged handle to (x, y); the others stay where the drag found them. */
  resize(x: number, y: number, [fx, fy]: Readonly<Point> = [1, 1]): void {
    const [x1, y1, x2, y2] = this.originalOutline
    this.outline = [fx === 0 ? x : x1, fy === 0 ? y : y1, fx === 1 ? x : x2, fy === 1 ? y : y2]
  }

  cleanup(): void {
    this.currentResizePoint = undefined
    this.outline = [0, 0, 0, 0]
    this.originalOutline = [0, 0, 0, 0]
  }

  handleUpdate(): void {
    this.config.onDimensionsUpdated(this.outline)
  }

  /** Where the dragged handle is at this moment of the drag, in pixels of the layer. */
  protected locateHandle([fx, fy]: Readonly<Point>): Point {
    const [x1, y1, x2, y2] = this.outline
    return [x1 + (x2 - x1) * fx, y1 + (y2 - y1) * fy]
  }

  #startResize(press: MouseEvent, handle: SVGCircleElement): void {
    const layer = findAnnotationLayer(this.container)
    if (!layer || !isMainButton(press)) return
    this.setup()
    this.container.classList.add('resizing')
    this.currentResizePoint = readHandlePosition(handle)
    trackDrag(
      layer,
      (event) => this.#resizeByPointer(event, layer),
      () => {
        this.container.classList.remove('resizing')
        this.config.onResizeDone()
      },
    )
  }

  #resizeByPointer(event: MouseEvent, layer: HTMLElement): void {
    event.stopPropagation()
    const point = this.currentResizePoint
    if (!point) return
    const [handleX, handleY] = this.locateHandle(point)
    const [x, y] = followsMovement()
      ? [handleX + event.movementX, handleY + event.movementY]
      : getPointInLayer(event, layer)
    this.resize(x, y, point)
    this.updatePoints()
    this.handleUpdate()
  }
}
