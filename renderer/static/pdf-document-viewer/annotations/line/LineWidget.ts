import type { AnnotationData } from '@viewer/core/annotationRecords'
import {
  createSvgElement,
  generateHexId,
  getDistance,
  type Rect,
  setAttributes,
  shiftRect,
  toPagePoint,
  toViewPoint,
  ViewerEventName,
  viewForRecord,
} from '@viewer/core/viewerUtils'
import {
  AnnotationWidget,
  type OutlineType,
  type WidgetConfig,
  type WidgetData,
  type WidgetParameters,
} from '../AnnotationWidget'
import { LINE_RESIZE_POINTS, LineResizeAbility } from '../resize/LineResizeAbility'
import type { ResizeConfig } from '../resize/ResizeAbility'
import { disableDrawingOn } from '../setDataAttributes'
import { LineMarker } from './LineMarker'

/** In CSS pixels. A line no longer than this is a click that slipped, not a drawing. */
const MIN_LENGTH = 10

export class LineWidget extends AnnotationWidget {
  readonly backLine = createSvgElement('line', 'annotation-line', 'back')
  readonly frontLine = disableDrawingOn(createSvgElement('line', 'annotation-line', 'front'))
  /** Start, then end, in pixels of the layer; null while the record has none. */
  lineCoordinates: Rect | null = null
  markerStart?: SVGMarkerElement
  markerEnd?: SVGMarkerElement
  /** Marker ids count in the whole page, where two viewers may show annotations with the same id. */
  readonly #markerOwnerId = generateHexId()

  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config)
    this.lineCoordinates = this.createLineCoordinates(this.data)
    this.initializeByData(this.data)
    this.resizeAbility = this.createResizeAbility()
  }

  override get defaultClasses(): string[] {
    return ['widget', 'line-widget']
  }

  createLineCoordinates({ lineCoordinates }: WidgetData): Rect | null {
    if (!lineCoordinates?.length) return null
    const [x1, y1, x2, y2] = lineCoordinates
    const view = viewForRecord(this.viewportInfo, lineCoordinates)
    return [...toViewPoint(view, [x1, y1]), ...toViewPoint(view, [x2, y2])]
  }

  /** The ends in points of the unrotated page. */
  getLineCoordinates(): Rect | undefined {
    if (!this.lineCoordinates) return undefined
    const [x1, y1, x2, y2] = this.lineCoordinates
    const view = this.outlineViewportInfo
    return [...toPagePoint(view, [x1, y1]), ...toPagePoint(view, [x2, y2])]
  }

  override createContent(data: AnnotationData): DocumentFragment {
    const content = super.createContent(data)
    content.append(this.backLine, this.frontLine)
    return content
  }

  /** The markers live in the widget's own SVG, so they follow the record and leave with it. */
  override applyStyles(el: HTMLElement, data: AnnotationData): void {
    super.applyStyles(el, data)
    this.markerStart?.remove()
    this.markerEnd?.remove()
    this.markerStart = this.#addMarker('start', data.lineEndpoints?.[0], data)
    this.markerEnd = this.#addMarker('end', data.lineEndpoints?.[1], data)
  }

  override updateByData(data: WidgetData): void {
    this.lineCoordinates = this.createLineCoordinates(data) ?? this.lineCoordinates
    super.updateByData(data)
  }

  override onOutlineUpdated(): void {
    super.onOutlineUpdated()
    this.drawLine()
  }

  /** Gives the line new ends; its outline follows. */
  setLine(lineCoordinates: Rect): void {
    this.lineCoordinates = lineCoordinates
    this.setOutline(lineCoordinates)
  }

  override createResizeAbility(
    overrides: Partial<Pick<ResizeConfig, 'onDimensionsUpdated' | 'onResizeDone'>> = {},
  ): LineResizeAbility {
    return new LineResizeAbility({
      dom: this.svg,
      borderWidth: this.borderWidth,
      getContext: () => ({
        outline: this.outline,
        resizePoints: LINE_RESIZE_POINTS,
        lineCoordinates: this.lineCoordinates ?? this.outline,
      }),
      onDimensionsUpdated: (line) => this.setLine(line),
      onResizeDone: () => this.eventBus.dispatch(ViewerEventName.RESIZE_END, this),
      ...overrides,
    })
  }

  override drawing(x: number, y: number): void {
    const [x1, y1] = this.lineCoordinates ?? [x, y]
    this.setLine([x1, y1, x, y])
  }

  drawLine(): void {
    if (!this.lineCoordinates) return
    const [x1, y1, x2, y2] = this.lineCoordinates
    const attributes = { x1, y1, x2, y2, transform: this.layerTransform }
    setAttributes(this.backLine, attributes)
    setAttributes(this.frontLine, attributes)
  }

  /** The line goes exactly as far as its outline, which the page's edges may hold back. */
  override onUserMove(outline: OutlineType): void {
    const [left, top] = this.outline
    this.updateOutline(outline)
    this.lineCoordinates &&= shiftRect(this.lineCoordinates, this.outline[0] - left, this.outline[1] - top)
    this.onOutlineUpdated()
  }

  override validate(): boolean {
    return this.lineCoordinates !== null && getDistance(...this.lineCoordinates) > MIN_LENGTH
  }

  override toData(): WidgetData {
    return { ...super.toData(), lineCoordinates: this.getLineCoordinates() }
  }

  #addMarker(end: 'start' | 'end', name: string | undefined, { color }: AnnotationData): SVGMarkerElement | undefined {
    const marker = LineMarker.create(name, this.parseColor(color), `${end}-${this.#markerOwnerId}`)
    this.backLine.setAttribute(`marker-${end}`, marker ? `url(#${marker.id})` : 'none')
    return marker && this.svg.appendChild(marker)
  }
}
