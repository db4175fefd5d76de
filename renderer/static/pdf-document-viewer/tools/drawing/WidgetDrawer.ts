import type { AnnotationWidget } from '@viewer/annotations/AnnotationWidget'
import { AnnotationDataFactory } from '@viewer/annotations/factories/AnnotationDataFactory'
import type { PageAnnotationLayerBuilder } from '@viewer/annotations/PageAnnotationLayerBuilder'
import type { PageInfo } from '@viewer/annotations/PageInfo'
import { getPointInLayer, isMainButton } from '@viewer/annotations/trackDrag'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { PageView } from '@viewer/core/library/PageView'
import { getViewportInfo, type Point, type Rect, ViewerEventName, type XYPoint } from '@viewer/core/viewerUtils'
import type { UIManager } from '../UIManager'
import { createWidgetOnPage } from './createWidgetOnPage'
import type { DrawerOptions } from './DrawerOptions'
import { DrawingSession } from './DrawingSession'
import { getPageNumberOfTarget, isTargetMarked } from './eventTargets'

export interface DrawStartData {
  /** The press as a rectangle without size, in points of the page as shown. */
  rect: Rect
  event: MouseEvent
}

/** Draws a widget by press, drag and release, on the page that was pressed. The other drawers build on it. */
export class WidgetDrawer {
  readonly container: HTMLElement
  readonly uiManager: UIManager
  readonly eventBus: DrawerOptions['eventBus']
  readonly getPageView: DrawerOptions['getPageView']
  session: DrawingSession | null = null
  currentDrawing: AnnotationWidget | null = null
  /** The selection is one sentence or one block, whose copy must not be broken into lines. */
  removeLineBreak = false
  /** From a press to the event that ends its drawing. The session lives on after that. */
  protected isPressed = false
  /** Ends the listeners of `bindEvent`. */
  protected readonly lifetime = new AbortController()
  /** Stands from a press until its drawing has stopped, and ends the wait for that. */
  #gesture: AbortController | null = null

  constructor(readonly options: DrawerOptions) {
    this.container = options.container
    this.uiManager = options.uiManager
    this.eventBus = options.eventBus
    this.getPageView = options.getPageView
  }

  get app(): PdfViewerApp {
    return this.uiManager.app
  }

  get currentAnnotType(): string {
    return this.uiManager.currentAnnotType
  }

  get parentAnnotType(): string {
    return this.uiManager.parentAnnotType
  }

  get currentAnnotLayer(): PageAnnotationLayerBuilder | undefined {
    return this.getLayer(this.session?.pageNumber)
  }

  bindEvent(): void {
    const { signal } = this.lifetime
    this.container.addEventListener('mousedown', (event) => this.onMousedown(event), { signal })
    this.container.addEventListener('mousemove', (event) => this.onMousemove(event), { signal })
  }

  unbindEvent(): void {
    this.lifetime.abort()
  }

  destroy(): void {
    this.unbindEvent()
    this.currentDrawing?.destroy()
    this.currentDrawing = null
    if (this.#gesture) this.stopDrawing()
    this.session?.close()
  }

  // Where an event happened

  getLayer(pageNumber?: number | null): PageAnnotationLayerBuilder | undefined {
    return pageNumber ? this.uiManager.getPageLayer(pageNumber) : undefined
  }

  /** A release is heard in the whole window, where the pages of another viewer have numbers too. */
  getPageNumberByEventTarget(target: EventTarget | null): number | null {
    return target instanceof Node && this.container.contains(target) ? getPageNumberOfTarget(target) : null
  }

  isTriggeredInPage(event: MouseEvent): boolean {
    return this.getPageNumberByEventTarget(event.target) !== null
  }

  canHandleEvent(event: MouseEvent): boolean {
    const isRefused = isTargetMarked(event.target, ViewerEventName.DISABLE_DRAWING)
    return isMainButton(event) && !isRefused && this.isTriggeredInPage(event)
  }

  /** Whether a mere click does something with this tool, so that it is not meant for what lies under the pointer. */
  usesClick(press: MouseEvent): boolean {
    return this.canHandleEvent(press)
  }

  /** In CSS pixels of that page's layer. */
  getPoint(event: MouseEvent, pageNumber?: number): Point {
    const layer = this.getLayer(pageNumber)
    return layer ? getPointInLayer(event, layer.div) : [event.clientX, event.clientY]
  }

  /** On the page as shown: in points or, unless `scaled`, in CSS pixels. */
  getStartAt(event: MouseEvent, pageInfo: PageInfo, scaled = true): XYPoint {
    const [x, y] = this.getPoint(event, pageInfo.pageNumber)
    const scale = scaled ? getViewportInfo(pageInfo).scale : 1
    return { x: x / scale, y: y / scale }
  }

  getData(event: MouseEvent): DrawStartData {
    const layer = this.getLayer(this.getPageNumberByEventTarget(event.target))
    const { x, y } = layer ? this.getStartAt(event, layer.pageInfo) : { x: 0, y: 0 }
    return { rect: [x, y, x, y], event }
  }

  // The gesture

  async onMousedown(event: MouseEvent): Promise<void> {
    if (!this.canHandleEvent(event)) return
    this.reset()
    await this.startDrawing(event, 'mouseup')
  }

  onMousemove(event: MouseEvent): void {
    const { session } = this
    if (session?.pageNumber !== this.getPageNumberByEventTarget(event.target)) return
    session.drawing(event)
    const [x0, y0, x, y] = session.outline
    this.options.onWidgetDrawing(x, y, x0, y0)
  }

  reset(): void {
    this.removeLineBreak = false
  }

  prepareSession(event: MouseEvent): DrawingSession {
    // Any other press begins anew, however soon it comes: it must have neither the old start point nor the old timer.
    if (this.session?.isFurtherClick(event)) this.session.activate(event, () => this.handleMultipleClick(event))
    else this.session?.close()
    this.session ??= new DrawingSession(event, {
      onSessionClose: () => {
        this.session = null
      },
    })
    return this.session
  }

  /** Runs after the last of several quick clicks, with its press. */
  async handleMultipleClick(_event: MouseEvent): Promise<void> {}

  async createAnnotationFromEvent({ rect }: DrawStartData): Promise<AnnotationWidget | null> {
    // The browser does not tell of every release, such as one over another window.
    this.#finishWidget()
    const pageView = this.session && this.getPageView(this.session.pageNumber - 1)
    // The custom types of marked text and of links cannot be drawn, and have no record to start from.
    const data = pageView && AnnotationDataFactory.fromRect(this.app, rect, pageView.id)
    if (!pageView || !data) return null
    document.body.style.userSelect = 'none'
    return this.startWidget(data, pageView)
  }

  createWidget(data: AnnotationData, pageView: PageView): AnnotationWidget {
    const { ctrlKey, altKey, shiftKey } = this.session ?? {}
    return createWidgetOnPage(this.uiManager, data, pageView, { ctrlKey, altKey, shiftKey })
  }

  onAnnotationCreated(widget: AnnotationWidget): void {
    this.currentDrawing = widget
  }

  async drawingEnd(_event?: MouseEvent): Promise<void> {
    this.isPressed = false
    await this.session?.dataLoaded
    if (this.isReleased) this.stopDrawing()
  }

  stopDrawing(): void {
    document.body.style.userSelect = 'unset'
    this.isPressed = false
    this.#gesture?.abort()
    this.#gesture = null
    this.session?.stop()
    this.#finishWidget()
  }

  #finishWidget(): void {
    const widget = this.currentDrawing
    this.currentDrawing = null
    if (widget?.isDrawing && !widget.destroyed) this.options.onWidgetDrawEnd(widget)
  }

  /** The gesture waits to be stopped: nothing has stopped it yet, and no new press has taken it over. */
  protected get isReleased(): boolean {
    return this.#gesture !== null && !this.isPressed
  }

  /** Begins the drawing of a press, which lasts until the next event of the type `endsWith`, wherever that happens. */
  protected async startDrawing(press: MouseEvent, endsWith: 'mouseup' | 'dblclick'): Promise<void> {
    const session = this.prepareSession(press)
    this.isPressed = true
    this.#gesture?.abort()
    this.#gesture = new AbortController()
    // Capturing, so that no handler on the way can swallow the event and leave the drawing running.
    const listening = { once: true, capture: true, signal: this.#gesture.signal }
    document.addEventListener(endsWith, (event) => this.drawingEnd(event), listening)
    try {
      await this.createAnnotationFromEvent(this.getData(press))
    } catch (error) {
      this.stopDrawing()
      this.reportFailure(error)
    } finally {
      session.resolveData()
    }
  }

  /** Makes a widget, has it shown and makes it the one being drawn. */
  protected startWidget(data: AnnotationData, pageView: PageView): AnnotationWidget {
    const widget = this.createWidget(data, pageView)
    this.options.onWidgetCreate(widget)
    this.onAnnotationCreated(widget)
    return widget
  }

  /** The questions that were under way when the document closed all fail, and that is no news. */
  protected readonly reportFailure = (error: unknown): void => {
    if (!this.lifetime.signal.aborted) console.error('The drawing tool could not follow the pointer', error)
  }
}
