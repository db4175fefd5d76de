import { createSvgElement, POLYGON_CLOSURE_SIZE, setAttributes } from '@viewer/core/viewerUtils'
import type { WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import { drawPoints } from './drawPoints'
import { PolyLineWidget } from './PolyLineWidget'

/** The four corners of the closure square, measured from its top left. */
const CLOSURE_BRACKETS = ['0,5 0,0 5,0', '10,0 15,0 15,5', '0,10 0,15 5,15', '10,15 15,15 15,10']

function createClosureArea(): SVGGElement {
  const area = createSvgElement('g', 'polygon-closure-area')
  for (const points of CLOSURE_BRACKETS) setAttributes(area.appendChild(createSvgElement('polyline')), { points })
  return area
}

/** A closed polyline. While it is being drawn it shows as an open path with a preview of its closing side. */
export class PolygonWidget extends PolyLineWidget {
  override readonly polyEle = createSvgElement('polygon', 'annotation-polygon')
  override readonly polyEleFront = createSvgElement('polygon', 'annotation-polygon', 'front')
  readonly polyline = createSvgElement('polyline', 'annotation-polyline')
  readonly previewLine = createSvgElement('line', 'annotation-polyline-preview')
  /** Marks the square around the first vertex in which a click closes the polygon. */
  readonly closureAreaEle = createClosureArea()

  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config, { initialize: false })
    this.initializeByData(this.data)
  }

  override get defaultClasses(): string[] {
    return ['widget', 'polygon-widget']
  }

  get canClose(): boolean {
    return this.validate()
  }

  override drawingPolyEle(changedIndex?: number): void {
    drawPoints(this.polyline, this.workingPoints, this.layerTransform, changedIndex)
    if (!this.polyline.parentNode) this.svg.append(this.polyline)
    this.#drawPreviewLine()
    if (this.canClose) this.addClosureArea()
    else this.closureAreaEle.remove()
  }

  addClosureArea(): void {
    const [x, y] = this.vertices[0].map((value) => value - POLYGON_CLOSURE_SIZE / 2)
    this.closureAreaEle.setAttribute('transform', `${this.layerTransform} translate(${x},${y})`)
    if (!this.closureAreaEle.parentNode) this.svg.append(this.closureAreaEle)
  }

  override addVertex(x: number, y: number): void {
    super.addVertex(x, y)
    this.#drawPreviewLine()
  }

  override handleDrawEnd(): void {
    this.closePolygon()
  }

  /** With too few vertices nothing happens, and `validate` has the drawing discarded. */
  closePolygon(): void {
    if (!this.canClose) return
    for (const aid of [this.polyline, this.closureAreaEle, this.previewLine]) aid.remove()
    super.handleDrawEnd()
  }

  override validate(): boolean {
    return this.vertices.length >= 3
  }

  #drawPreviewLine(): void {
    if (!this.isDrawing || !this.tempVertex || this.vertices.length < 2) {
      this.previewLine.remove()
      return
    }
    const [[x1, y1], [x2, y2]] = [this.tempVertex, this.vertices[0]]
    setAttributes(this.previewLine, { x1, y1, x2, y2, transform: this.layerTransform })
    if (!this.previewLine.parentNode) this.svg.append(this.previewLine)
  }
}
