import type { AnnotationData } from '@viewer/core/annotationRecords'
import {
  createSvgElement,
  getDistance,
  getPointsBoundingRect,
  isSinglePoint,
  type Point,
  setAttributes,
  toPagePoint,
  toViewPoint,
  viewForRecord,
} from '@viewer/core/viewerUtils'
import {
  AnnotationWidget,
  type OutlineType,
  type WidgetConfig,
  type WidgetData,
  type WidgetParameters,
} from '../AnnotationWidget'
import { matchShapeCount } from '../matchShapeCount'
import { disableDrawingOn } from '../setDataAttributes'
import { findAnnotationLayer, getPointInLayer, isMainButton, trackDrag } from '../trackDrag'
import { drawPoints, type PolyShape } from './drawPoints'

const VERTEX_RADIUS = 5

/** The two presses of a double click may lie this far apart, in pixels. */
const DOUBLE_CLICK_REACH = 3

function isSamePlace([x1, y1]: Point, [x2, y2]: Point): boolean {
  return getDistance(x1, y1, x2, y2) < DOUBLE_CLICK_REACH
}

/** Straight segments between vertices that can be dragged one by one. */
export class PolyLineWidget extends AnnotationWidget {
  /** In pixels of the layer. */
  vertices: Point[] = []
  /** The vertex that follows the pointer while the shape is being drawn. */
  tempVertex: Point | null = null
  /** The vertex being dragged; -1 when none is. */
  currentPointIndex = -1
  readonly polyEle: PolyShape = createSvgElement('polyline', 'annotation-polyline')
  readonly polyEleFront: PolyShape = createSvgElement('polyline', 'annotation-polyline', 'front')
  readonly verticesEl = createSvgElement('g', 'vertices-wrapper')
  readonly vertexNodes: SVGCircleElement[] = []

  /** A subclass that brings shapes of its own initialises once it has them. */
  constructor(parameters: WidgetParameters, config?: WidgetConfig, { initialize = true } = {}) {
    super(parameters, config)
    if (initialize) this.initializeByData(this.data)
  }

  override get defaultClasses(): string[] {
    return ['widget', 'polyline-widget']
  }

  protected get workingPoints(): Point[] {
    return this.tempVertex ? [...this.vertices, this.tempVertex] : this.vertices
  }

  createVertices({ vertices, rect }: WidgetData): Point[] {
    if (!vertices) throw new TypeError('A polyline or polygon annotation needs vertices')
    const view = viewForRecord(this.viewportInfo, rect)
    return vertices.map((vertex) => toViewPoint(view, vertex))
  }

  /** The vertices in points of the unrotated page. */
  getVertices(): Point[] {
    return this.vertices.map((vertex) => toPagePoint(this.outlineViewportInfo, vertex))
  }

  override initializeByData(data: AnnotationData): void {
    this.vertices = this.createVertices(data)
    super.initializeByData(data)
  }

  override updateByData(data: WidgetData): void {
    this.vertices = this.createVertices(data)
    super.updateByData(data)
  }

  /** The base leaves a drawing that is still a single point where it was on the screen. */
  override update(): void {
    super.update()
    if (!isSinglePoint(this.outline)) return
    this.vertices = this.getVertices().map((vertex) => toViewPoint(this.viewportInfo, vertex))
    this.setOutline(getPointsBoundingRect(this.vertices))
  }

  override createContent(data: AnnotationData): DocumentFragment {
    const content = super.createContent(data)
    content.append(this.polyEle, disableDrawingOn(this.polyEleFront), this.verticesEl)
    return content
  }

  override onOutlineUpdated(): void {
    super.onOutlineUpdated()
    this.drawPolyEle()
    this.drawVertex()
  }

  /** The shape rides along in its container; the vertices are shifted once, at the end. */
  override onUserMove(outline: OutlineType): void {
    this.#placeContainer(outline)
  }

  override moveEnd(start: Readonly<Point>): void {
    const [dx, dy] = [this.outline[0] - start[0], this.outline[1] - start[1]]
    this.vertices = this.vertices.map(([x, y]) => [x + dx, y + dy])
    super.moveEnd(start)
    this.onOutlineUpdated()
  }

  override drawing(x: number, y: number): void {
    this.addClass('drawing')
    this.tempVertex = [x, y]
    this.#placeContainer(getPointsBoundingRect(this.workingPoints))
    this.drawingPolyEle(this.vertices.length)
  }

  override handleDrawEnd(): void {
    this.tempVertex = null
    // The double click that ends a drawing has added its point twice.
    const { vertices } = this
    while (vertices.length > 1 && isSamePlace(vertices[vertices.length - 1], vertices[vertices.length - 2])) {
      vertices.pop()
    }
    this.updateOutline(getPointsBoundingRect(vertices))
    super.handleDrawEnd()
    this.onOutlineUpdated()
  }

  /** Shows the shape as far as it has been drawn. */
  drawingPolyEle(changedIndex?: number): void {
    this.drawPolyEle(changedIndex)
  }

  drawPolyEle(changedIndex?: number): void {
    drawPoints(this.polyEle, this.workingPoints, this.layerTransform, changedIndex)
    drawPoints(this.polyEleFront, this.workingPoints, this.layerTransform, changedIndex)
  }

  /** Places the handles: all of them, or just the one that moved. */
  drawVertex(changedIndex?: number): void {
    const count = this.vertices.length < 2 ? 0 : this.vertices.length
    matchShapeCount(this.verticesEl, this.vertexNodes, count, () => this.#createHandle(this.vertexNodes.length))
    this.verticesEl.setAttribute('transform', this.layerTransform)
    for (const index of changedIndex === undefined ? this.vertexNodes.keys() : [changedIndex]) {
      const [cx, cy] = this.vertices[index]
      setAttributes(this.vertexNodes[index], { cx, cy })
    }
  }

  addVertex(x: number, y: number): void {
    this.vertices.push([x, y])
    this.config.events?.onVertexChanged?.(this)
  }

  /** Takes back the last vertex; with the only one the widget goes too. */
  undoVertex(): void {
    this.vertices.pop()
    if (!this.vertices.length) {
      this.destroy()
      return
    }
    if (this.isDrawing) this.drawingPolyEle()
    else this.setOutline(getPointsBoundingRect(this.vertices))
    this.config.events?.onVertexChanged?.(this)
  }

  handleVertexMove(point: Point): void {
    const index = this.currentPointIndex
    this.vertices[index] = point
    this.#placeContainer(getPointsBoundingRect(this.vertices))
    this.drawPolyEle(index)
    this.drawVertex(index)
    this.config.events?.onVertexMove?.(this)
  }

  override validate(): boolean {
    return this.vertices.length >= 2
  }

  override toData(): WidgetData {
    return { ...super.toData(), vertices: this.getVertices() }
  }

  #placeContainer(outline: OutlineType): void {
    this.updateOutline(outline)
    super.onOutlineUpdated()
  }

  #createHandle(index: number): SVGCircleElement {
    const handle = disableDrawingOn(createSvgElement('circle', 'vertex'))
    setAttributes(handle, { r: VERTEX_RADIUS, 'data-point': index })
    handle.addEventListener('mousedown', (event) => this.#startVertexDrag(event, index))
    return handle
  }

  #startVertexDrag(press: MouseEvent, index: number): void {
    const layer = findAnnotationLayer(this.dom)
    if (!layer || !isMainButton(press) || this.isFrozen || !this.editable) return
    this.config.events?.onVertexMouseDown?.(this)
    this.currentPointIndex = index
    this.addClass('resizing')
    trackDrag(
      layer,
      (event) => this.handleVertexMove(getPointInLayer(event, layer)),
      () => {
        this.removeClass('resizing')
        this.currentPointIndex = -1
        this.config.events?.onVertexChanged?.(this)
      },
    )
  }
}
