import { colorToHex } from '@viewer/core/annotationObjects/colorToHex'
import type { AnnotationColor, AnnotationData } from '@viewer/core/annotationRecords'
import type { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import {
  BorderStyle,
  createSvgElement,
  createSvgRoot,
  getPointsBoundingRect,
  getViewportInfo,
  isSinglePoint,
  keepInside,
  normalizeRect,
  type OutlineType,
  type Point,
  RESIZE_POINTS,
  type Rect,
  setAttributes,
  shiftRect,
  toPageRect,
  toViewRect,
  ViewerEventName,
  type ViewportInfo,
  viewForRecord,
} from '@viewer/core/viewerUtils'
import type { AuthorInfo } from './AnnotationService'
import type { WidgetEvents } from './annotationEvents'
import type { PageInfo } from './PageInfo'
import { ResizeAbility, type ResizeConfig } from './resize/ResizeAbility'
import type { WidgetConfig, WidgetData, WidgetParameters } from './WidgetParameters'

export type { OutlineType, WidgetConfig, WidgetData, WidgetParameters }

/** How far the content rectangle of a borderless shape reaches beyond its outline, in CSS pixels. */
const BORDERLESS_MARGIN = 4
const DEFAULT_BORDER_WIDTH = 2

/**
 * The drawing of an annotation: a block on the page's annotation layer that holds an SVG. It works in CSS pixels of
 * the page as shown and converts from and to records. It is either the drawing of an `AnnotationElement` or stands
 * alone while the user draws. A kind's constructor ends by calling `initializeByData`.
 */
export abstract class AnnotationWidget {
  readonly id: string
  readonly dom = document.createElement('div')
  readonly svg = createSvgRoot()
  /** The record being drawn. The owning element replaces it with every new version. */
  data: AnnotationData
  outline: OutlineType = [0, 0, 0, 0]
  /**
   * The zoom and rotation in which `outline` was set. A page out of sight is zoomed long before it is drawn again,
   * so the way back to a record must use these and not the current `viewportInfo`.
   */
  outlineViewportInfo: ViewportInfo
  destroyed = false
  isDrawing = false
  isFrozen = false
  moving = false
  editable = true
  resizeAbility: ResizeAbility | null = null
  /** Where the outline would be if the page had no edges: the base of the next `move`. */
  #prevOutline: OutlineType = [0, 0, 0, 0]
  #zIndex: number

  constructor(
    readonly parameters: WidgetParameters,
    readonly config: WidgetConfig = {},
  ) {
    this.id = parameters.data.id
    this.data = parameters.data
    this.#zIndex = parameters.zIndex
    this.outlineViewportInfo = this.viewportInfo
    this.dom.classList.add(...this.defaultClasses)
    this.dom.append(this.svg)
  }

  get zIndex(): number {
    return this.#zIndex
  }

  set zIndex(value: number) {
    this.#zIndex = value
    this.dom.dataset.zIndex = String(value)
  }

  get allowCrossPageBoundary(): boolean {
    return this.config.allowCrossPageBoundary ?? false
  }

  get ignoreBorder(): boolean {
    return this.config.ignoreBorder ?? false
  }

  get useViewRotation(): boolean {
    return this.config.useViewRotation ?? false
  }

  get ctrlKey(): boolean {
    return this.config.ctrlKey ?? false
  }

  get altKey(): boolean {
    return this.config.altKey ?? false
  }

  get shiftKey(): boolean {
    return this.config.shiftKey ?? false
  }

  get pageInfo(): PageInfo {
    return this.parameters.getPageInfo()
  }

  get viewBoxDimensions(): { width: number; height: number } {
    const { width, height } = this.pageInfo
    return { width, height }
  }

  get viewportInfo(): ViewportInfo {
    return getViewportInfo(this.pageInfo, this.useViewRotation)
  }

  get pageNumber(): number {
    return this.data.pageNumber
  }

  get width(): number {
    return Math.abs(this.outline[2] - this.outline[0])
  }

  get height(): number {
    return Math.abs(this.outline[3] - this.outline[1])
  }

  get prevOutline(): OutlineType {
    return this.#prevOutline
  }

  get defaultClasses(): string[] {
    return ['widget']
  }

  get defaultContentClasses(): string[] {
    return ['widget-content']
  }

  get borderWidth(): number {
    return this.data.borderStyle?.width ?? DEFAULT_BORDER_WIDTH
  }

  get contentEl(): SVGElement | null {
    return this.svg.querySelector<SVGElement>('.widget-content')
  }

  get eventBus(): ViewerEventBus<WidgetEvents> {
    return this.parameters.annotationService.UIEventBus
  }

  get authorInfo(): AuthorInfo {
    return this.parameters.annotationService.getAuthorInfo()
  }

  /** The SVG transform under which a shape can be given in pixels of the layer. */
  protected get layerTransform(): string {
    return `translate(${-this.outline[0]},${-this.outline[1]})`
  }

  // Between record and outline

  parseRect(rect: Readonly<Rect>): OutlineType {
    return toViewRect(viewForRecord(this.viewportInfo, rect), rect)
  }

  getViewBoxRect(): Rect {
    return toPageRect(this.outlineViewportInfo, this.outline)
  }

  initializeByData(data: AnnotationData): void {
    this.updateOutline(this.parseRect(data.rect))
    this.createView(data)
    this.onOutlineUpdated()
  }

  updateByData(data: WidgetData): void {
    this.setOutline(this.parseRect(data.rect))
  }

  /** Follows a change of the page's zoom or rotation. */
  update(): void {
    // A drawing that is still a single point has no record yet that would lead back to it.
    if (!isSinglePoint(this.outline)) this.updateByData(this.toData())
    this.updateToolbar()
  }

  toData(): WidgetData {
    const { pageNumber, subtype, customType } = this.data
    return { rect: this.getViewBoxRect(), pageNumber, subtype, customType }
  }

  /** Whether what was drawn is worth keeping. */
  validate(): boolean | Promise<boolean> {
    return true
  }

  // The view

  createView(data: AnnotationData): HTMLElement {
    this.svg.append(this.createContent(data))
    this.addAttributes(this.dom, data)
    return this.dom
  }

  createContent(_data: AnnotationData): DocumentFragment {
    const content = document.createDocumentFragment()
    content.append(createSvgElement('rect', ...this.defaultContentClasses))
    return content
  }

  addAttributes(el: HTMLElement, data: AnnotationData): void {
    el.dataset.zIndex = String(this.zIndex)
    if (data.id) el.dataset.id = this.id
    if (this.ignoreBorder) el.classList.add('ignoreBorder')
    this.applyStyles(el, data)
  }

  applyStyles({ style }: HTMLElement, { borderStyle, color }: AnnotationData): void {
    if (borderStyle) {
      const { width = DEFAULT_BORDER_WIDTH, dashArray = [] } = borderStyle
      style.setProperty('--border-width', String(width * this.viewportInfo.scale))
      style.setProperty('--border-dasharray', borderStyle.style === BorderStyle.D ? dashArray.join(' ') : null)
    }
    if (color) style.setProperty('--color', this.parseColor(color))
  }

  parseColor(color?: AnnotationColor): string | null {
    return colorToHex(color)
  }

  addClass(...names: string[]): void {
    this.dom.classList.add(...names)
  }

  removeClass(...names: string[]): void {
    this.dom.classList.remove(...names)
  }

  freeze(): void {
    this.addClass('locked', 'frozen')
    this.isFrozen = true
  }

  unfreeze(): void {
    this.removeClass('locked', 'frozen')
    this.isFrozen = false
  }

  destroy(): void {
    this.destroyed = true
    this.dom.remove()
    this.eventBus.dispatch(ViewerEventName.WIDGET_DESTROYED, this)
  }

  // The outline

  setOutline(outline: Readonly<OutlineType>): void {
    this.updateOutline(outline)
    this.onOutlineUpdated()
  }

  /** Takes the outline, ordered and held inside the page, without drawing it. */
  updateOutline(outline: Readonly<OutlineType>): void {
    const { pageInfo } = this
    const ordered = normalizeRect(outline)
    this.#prevOutline = ordered
    this.outlineViewportInfo = getViewportInfo(pageInfo, this.useViewRotation)
    this.outline = this.allowCrossPageBoundary
      ? ordered
      : keepInside(ordered, pageInfo.currentWidth, pageInfo.currentHeight)
  }

  onOutlineUpdated(): void {
    this.moveTo(this.outline[0], this.outline[1])
    this.updateViewDimensions()
    if (this.resizeAbility?.activated) this.resizeAbility.updatePoints()
  }

  moveTo(x: number, y: number): void {
    this.dom.style.left = `${x}px`
    this.dom.style.top = `${y}px`
  }

  updateContainerSize({ width, height }: { width: string; height: string }): void {
    setAttributes(this.svg, { width, height })
    this.dom.style.width = width
    this.dom.style.height = height
  }

  updateViewDimensions(): void {
    const content = this.contentEl
    if (!content) return
    const [x1, y1, x2, y2] = this.outline
    const [width, height] = [x2 - x1, y2 - y1]
    const margin = this.ignoreBorder ? BORDERLESS_MARGIN : 0
    setAttributes(content, { width: width + 2 * margin, height: height + 2 * margin })
    if (margin) content.setAttribute('transform', `translate(${-margin}, ${-margin})`)
    // An SVG without area draws nothing, not even what lies outside it.
    this.updateContainerSize({ width: `${Math.max(1, width)}px`, height: `${Math.max(1, height)}px` })
  }

  // Gestures

  handleDrawStart(): void {
    this.isDrawing = true
    this.addClass('drawing')
  }

  /** One step of the drawing gesture that began at (x0, y0). Kinds that are not drawn by dragging ignore it. */
  drawing(_x: number, _y: number, _x0: number, _y0: number): void {}

  handleDrawEnd(): void {
    this.isDrawing = false
    this.removeClass('drawing')
    this.#prevOutline = [...this.outline]
  }

  /** Moves by the pointer's movement since the last call. */
  move(dx: number, dy: number): void {
    this.moving = true
    this.onUserMove(shiftRect(this.#prevOutline, dx, dy))
  }

  onUserMove(outline: OutlineType): void {
    this.setOutline(outline)
  }

  /** `_start` is the outline's first corner when the move began. */
  moveEnd(_start: Readonly<Point>): void {
    this.moving = false
    this.#prevOutline = this.outline
  }

  createResizeAbility(overrides: Partial<ResizeConfig> = {}): ResizeAbility {
    return new ResizeAbility({
      dom: this.svg,
      borderWidth: this.borderWidth,
      getContext: () => ({ outline: this.outline, resizePoints: RESIZE_POINTS }),
      onDimensionsUpdated: (outline) => this.setOutline(outline),
      onResizeDone() {},
      ...overrides,
    })
  }

  enableResize(): void {
    if (this.editable) this.resizeAbility?.enable()
  }

  disableResize(): void {
    if (this.editable) this.resizeAbility?.disable()
  }

  // The text under the widget

  get outlines(): OutlineType[] {
    return this.getOutlines()
  }

  /** One outline for each marked run of text. PDF programs do not agree on the order of a run's corners. */
  getOutlines(): OutlineType[] {
    const view = this.viewportInfo
    return (this.data.quadPoints ?? []).map((corners) =>
      toViewRect(view, getPointsBoundingRect(corners.map(({ x, y }) => [x, y]))),
    )
  }

  async getText(): Promise<string> {
    return (await this.#readTexts(this.getOutlines())).join('')
  }

  getOutlinesText(): Promise<string[]> {
    return this.#readTexts(this.outlines)
  }

  async #readTexts(outlines: OutlineType[]): Promise<string[]> {
    const service = this.parameters.pdfPage.selectTextService
    if (!service) return []
    const { pageInfo, pageNumber } = this
    const rects = outlines.map((outline) => service.convertToPdfRectangle(outline, pageInfo))
    return Promise.all(rects.map((rect) => service.getTextInRect(rect, pageNumber - 1)))
  }

  // The toolbar of a widget that stands alone

  async getToolbarPosition(): Promise<Point> {
    return [this.outline[0], this.outline[1]]
  }

  hideToolbar(): void {
    this.eventBus.dispatch(ViewerEventName.HIDE_WIDGET_TOOLBAR, this)
  }

  showToolbar(): void {
    this.eventBus.dispatch(ViewerEventName.SHOW_WIDGET_TOOLBAR, this)
  }

  updateToolbar(): void {
    this.eventBus.dispatch(ViewerEventName.UPDATE_WIDGET_TOOLBAR, this)
  }
}
