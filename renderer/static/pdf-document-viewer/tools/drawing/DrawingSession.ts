import { getPointInLayer, isOnSameSpot } from '@viewer/annotations/trackDrag'
import { createCapability, type Point, type Rect } from '@viewer/core/viewerUtils'
import { DrawingState } from './DrawingState'
import { getLayerOfTarget, getPageNumberOfTarget } from './eventTargets'

/** How long after a release, in milliseconds, a press still counts as a further click. */
const MULTIPLE_CLICK_DELAY = 250

export interface SessionEventData {
  event: MouseEvent
  pageNumber: number
  layerDom: Element
}

/** One gesture on the pages: a press, its moves, and the presses that quickly follow. */
export class DrawingSession {
  clickTimes = 1
  drawingState = DrawingState.INITIAL
  /** The latest press that was counted. */
  triggeredBy: SessionEventData
  /** The latest move. */
  drawingBy?: SessionEventData
  /** The first press, in CSS pixels of its layer. */
  readonly context: { startPoint: Point }
  /** The drawer's own notes about this gesture. */
  readonly state: { prevMousePos?: number } = {}
  /** Runs before the session closes, when it has counted more than one press. */
  onClose?: () => unknown
  #timer = 0
  readonly #dataLoadedCapability = createCapability<boolean>()

  constructor(
    event: MouseEvent,
    readonly options: { onSessionClose?(): void } = {},
  ) {
    this.triggeredBy = DrawingSession.createData(event)
    this.context = { startPoint: getPointInLayer(event, this.triggeredBy.layerDom) }
  }

  static createData(event: MouseEvent): SessionEventData {
    const pageNumber = getPageNumberOfTarget(event.target)
    const layerDom = getLayerOfTarget(event.target)
    if (!pageNumber || !layerDom) throw new Error('A drawing session takes only events on a page')
    return { event, pageNumber, layerDom }
  }

  get isDormant(): boolean {
    return this.drawingState === DrawingState.DORMANT
  }

  /** Resolves once the first press has made its widget, or has turned out to make none. */
  get dataLoaded(): Promise<boolean> {
    return this.#dataLoadedCapability.promise
  }

  /** The first press, then the latest move, each in CSS pixels of its own page's layer. */
  get outline(): Rect {
    const { event, layerDom } = this.drawingBy ?? this.triggeredBy
    return [...this.context.startPoint, ...getPointInLayer(event, layerDom)]
  }

  get beginPageNumber(): number {
    return this.triggeredBy.pageNumber
  }

  get pageNumber(): number {
    return (this.drawingBy ?? this.triggeredBy).pageNumber
  }

  get ctrlKey(): boolean {
    return this.triggeredBy.event.ctrlKey
  }

  get altKey(): boolean {
    return this.triggeredBy.event.altKey
  }

  get shiftKey(): boolean {
    return this.triggeredBy.event.shiftKey
  }

  /** A press that follows a click at once and on the same spot. */
  isFurtherClick(press: MouseEvent): boolean {
    const { event, pageNumber } = this.triggeredBy
    return this.isDormant && getPageNumberOfTarget(press.target) === pageNumber && isOnSameSpot(event, press)
  }

  activate(event: MouseEvent, onClose: () => unknown): void {
    this.onClose = onClose
    this.cancelTimer()
    this.triggeredBy = DrawingSession.createData(event)
    this.clickTimes += 1
  }

  resolveData(): void {
    this.#dataLoadedCapability.resolve(true)
  }

  drawing(event: MouseEvent): void {
    this.drawingBy = DrawingSession.createData(event)
    this.drawingState = DrawingState.DRAWING
  }

  cancelTimer(): void {
    clearTimeout(this.#timer)
    this.#timer = 0
  }

  /** A timer that is running already keeps its time. */
  stop(): void {
    this.drawingState = DrawingState.DORMANT
    this.#timer ||= window.setTimeout(async () => {
      try {
        await this.onClose?.()
      } finally {
        this.close()
      }
    }, MULTIPLE_CLICK_DELAY)
  }

  close(): void {
    if (this.drawingState === DrawingState.FINISHED) return
    this.drawingState = DrawingState.FINISHED
    this.cancelTimer()
    this.options.onSessionClose?.()
  }
}
