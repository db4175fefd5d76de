/*
 * Turns pointer moves and clicks into calls to the extension's service. A move that passes the
 * throttle records its page, is converted to page points, and makes the engine look up a range of
 * text, which the service turns into a marked block. A click goes by the block that the service
 * holds at that moment. The lifetime's signal removes the listeners and tells late answers that
 * the drawer is gone.
 */
import type { PageAnnotationLayerBuilder } from '@viewer/annotations/PageAnnotationLayerBuilder'
import { hasText } from '@viewer/annotations/selection/TextPageView'
import { getViewportInfo, isPointInRects, type Point, toPagePoint } from '@viewer/core/viewerUtils'
import { throttle } from 'lodash-es'
import { WidgetDrawer } from './WidgetDrawer'

/** Every move that is handled costs a question to the engine. In milliseconds. */
const MOVE_INTERVAL = 60
/** How far beside, and how far above or below, a block the pointer still marks it. In points. */
const X_TOLERANCE = 30
const Y_TOLERANCE = 10

/** Draws nothing itself: it tells the text-diff extension which block of text lies under the pointer. */
export class TextDiffDrawer extends WidgetDrawer {
  readonly textDiffUIService = this.options.textDiffUIService
  cursorPageNumber: number | null = null

  override get currentAnnotLayer(): PageAnnotationLayerBuilder | undefined {
    return this.getLayer(this.cursorPageNumber)
  }

  override bindEvent(): void {
    const { signal } = this.lifetime
    // Without a trailing call, a move within 60 ms of a handled one is dropped, not postponed, so
    // no throttled call is left to run after the listeners are gone.
    const onMousemove = throttle((event: MouseEvent) => this.onMousemove(event), MOVE_INTERVAL, { trailing: false })
    this.container.addEventListener('mousemove', onMousemove, { signal })
    this.container.addEventListener('click', (event) => this.#onClick(event), { signal })
  }

  override destroy(): void {
    super.destroy()
    this.textDiffUIService?.destroyEditingTextAnnot()
    this.textDiffUIService?.hiddenTextInputWidget()
  }

  override onMousemove(event: MouseEvent): void {
    const pageNumber = this.getPageNumberByEventTarget(event.target)
    if (!pageNumber) return
    this.cursorPageNumber = pageNumber
    const point = this.#getPagePoint(event, pageNumber)
    if (!point) return
    this.#identify(pageNumber, point).catch(this.reportFailure)
    this.textDiffUIService?.checkHighlightMark(pageNumber, point)
  }

  async #identify(pageNumber: number, [x, y]: Point): Promise<void> {
    const pageView = this.getPageView(pageNumber - 1)
    if (!this.textDiffUIService || !hasText(pageView)) return
    const range = await pageView.pdfPage.getElementBlockIndexesByPoint(x, y, X_TOLERANCE, Y_TOLERANCE)
    const { signal } = this.lifetime
    if (signal.aborted) return
    const block = await this.textDiffUIService.identifyText(pageNumber, range)
    if (!block) return
    // The drawer may have ended while the service was marking. destroy() has then cleared up too
    // early for this block, so it is cleared again here.
    if (signal.aborted) this.textDiffUIService.destroyEditingTextAnnot()
    else this.onAnnotationCreated(block)
  }

  #onClick(event: MouseEvent): void {
    this.textDiffUIService?.cancelHighlightMarks()
    const block = this.textDiffUIService?.currentFrame
    if (!block || !this.isTriggeredInPage(event)) return
    const point = this.#getPagePoint(event, block.pageNumber)
    // Editing takes the bare rectangle, without the tolerances: for a block from y 82 to 98, a
    // click at 102 edits nothing, though a move there can mark the block.
    if (point && isPointInRects(point, [block.data.rect])) this.textDiffUIService?.handleEditText(block, point)
  }

  /** In points of the unrotated page. */
  #getPagePoint(event: MouseEvent, pageNumber: number): Point | undefined {
    const layer = this.getLayer(pageNumber)
    return layer && toPagePoint(getViewportInfo(layer.pageInfo), this.getPoint(event, pageNumber))
  }
}
