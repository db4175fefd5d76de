import type { AnnotationWidget } from '@viewer/annotations/AnnotationWidget'
import type { PageAnnotationLayerBuilder } from '@viewer/annotations/PageAnnotationLayerBuilder'
import { findCaretAt, hasText, type TextPageView, toTextPoint } from '@viewer/annotations/selection/TextPageView'
import { TextSelection } from '@viewer/annotations/selection/TextSelection'
import { type TextSelectionData, TextSelectionWidget } from '@viewer/annotations/selection/TextSelectionWidget'
import { DRAG_THRESHOLD, isMainButton } from '@viewer/annotations/trackDrag'
import { requirePageView } from '@viewer/core/pageAccess'
import { AnnotationType, generateId, type Point, SelectionMode, ViewerEventName } from '@viewer/core/viewerUtils'
import { minBy, range, throttle } from 'lodash-es'
import { AutoScroller } from './AutoScroller'
import { isTargetMarked } from './eventTargets'
import { HoverCursor } from './HoverCursor'
import { spanAcrossPages } from './spanAcrossPages'
import { selectElementOrTable, selectSentence } from './structuredSelection'
import { type DrawStartData, WidgetDrawer } from './WidgetDrawer'

/** In milliseconds. */
const PAGE_SYNC_INTERVAL = 60

/** A place on a page, in CSS pixels of its layer. */
interface Place {
  pageView: TextPageView
  point: Point
}

/**
 * Turns the pointer into text selections, with one widget on every page that a selection touches: a caret by a click,
 * a range by a drag or with Shift, a word by a double click, a block by a triple click and a sentence with Alt.
 */
export class TextSelectionDrawer extends WidgetDrawer {
  readonly drawingWidgets = new Set<TextSelectionWidget>()
  /** The page under the pointer at its last move over one. */
  cursorPageNumber: number | null = null
  #press: Place | null = null
  /** Where the drag of the latest press that selects has got to; null while that press is a mere click. */
  #dragEnd: Place | null = null
  /** The latest press was meant for what it hit: a note, a line, a table or a button. */
  #isPressElsewhere = false
  /** The latest move anywhere in the viewer. */
  #lastMove: MouseEvent | null = null
  /** Changes when the selection is dropped, so that the engine's late answers do not bring it back. */
  #selectionCount = 0
  readonly #hoverCursor = new HoverCursor(this.reportFailure)
  readonly #autoScroller = new AutoScroller(this.viewContainer)
  readonly #syncAcrossPageSelections = throttle(() => this.#syncPages().catch(this.reportFailure), PAGE_SYNC_INTERVAL, {
    leading: false,
  })

  get viewContainer(): HTMLElement {
    return this.app.appConfig.mainContainer
  }

  /** Whether the latest press has become a drag. What it selects may still wait for a busy engine. */
  get hasDragged(): boolean {
    return !this.#isPressElsewhere && this.#dragEnd !== null && (this.isReleased || this.drawingWidgets.size > 0)
  }

  override get currentAnnotLayer(): PageAnnotationLayerBuilder | undefined {
    return this.getLayer(this.session?.pageNumber ?? this.cursorPageNumber)
  }

  override bindEvent(): void {
    super.bindEvent()
    const { signal } = this.lifetime
    const onWheel = (event: WheelEvent) => this.session && this.onMousemove(event)
    this.viewContainer.addEventListener('wheel', onWheel, { signal, passive: true })
    this.viewContainer.addEventListener('scroll', () => this.#onScroll(), { signal })
    this.container.addEventListener('mousemove', (event) => this.#trackPointer(event), { signal })
    const forget = (widget: AnnotationWidget) =>
      widget instanceof TextSelectionWidget && this.drawingWidgets.delete(widget)
    this.eventBus.on(ViewerEventName.WIDGET_DESTROYED, forget, { signal })
  }

  override destroy(): void {
    super.destroy()
    this.#hoverCursor.destroy()
    this.clearDrawingWidgets()
  }

  clearDrawingWidgets(): void {
    this.#selectionCount += 1
    this.#removeWidgets(() => true)
  }

  override onAnnotationCreated(widget: AnnotationWidget): void {
    super.onAnnotationCreated(widget)
    if (widget instanceof TextSelectionWidget) this.drawingWidgets.add(widget)
  }

  // Press

  /** A plain click only places the caret. */
  override usesClick(press: MouseEvent): boolean {
    const selects = press.altKey || (press.shiftKey && this.drawingWidgets.size > 0)
    return selects && super.usesClick(press)
  }

  override async onMousedown(event: MouseEvent): Promise<void> {
    const place = this.#getPlace(event)
    const selects = place !== null && this.canHandleEvent(event)
    if (isMainButton(event)) this.#isPressElsewhere = !selects
    if (!selects) return
    // The click before may still wait for a busy engine, and this press must count as its second all the same.
    if (this.isReleased) this.stopDrawing()
    document.body.style.userSelect = 'none'
    if (event.shiftKey && this.updateDrawingWidgets(event)) {
      // There is no session whose end would do it. Not tied to the drawer's life: the page must get it back anyway.
      const restore = () => document.body.style.setProperty('user-select', 'unset')
      document.addEventListener('mouseup', restore, { once: true, capture: true })
      return
    }
    if (!isTargetMarked(event.target, ViewerEventName.DISABLE_DESTROY_SELECTION)) this.clearDrawingWidgets()
    this.#press = place
    this.#dragEnd = null
    await super.onMousedown(event)
  }

  /** Moves the head of the selection on the pressed page to the pointer. False when that page has no selection. */
  updateDrawingWidgets(event: MouseEvent): boolean {
    const place = this.#getPlace(event)
    if (!place) return false
    const widgets = this.#getWidgetsOn(place.pageView.id)
    for (const widget of widgets) widget.drawing(...place.point)
    return widgets.length > 0
  }

  override async createAnnotationFromEvent({ event }: DrawStartData): Promise<null> {
    const place = this.#getPlace(event)
    if (!place || this.session?.clickTimes !== 1) return null
    await (event.altKey ? this.#selectStructure(selectSentence, place) : this.#placeCaret(place))
    // the moves before it found no selection to draw
    if (this.isPressed && this.#dragEnd) this.#followPointer(this.#dragEnd)
    return null
  }

  override async handleMultipleClick(): Promise<void> {
    const { dbClick, thriceClick } = this.app.mouseBehaviorConfig
    const clickTimes = this.session?.clickTimes ?? 0
    if (!this.#press || clickTimes < 2 || clickTimes > 4) return
    const selectsElement = (clickTimes === 2 ? dbClick : thriceClick) === SelectionMode.SelectElement
    const selecting = selectsElement
      ? this.#selectStructure(selectElementOrTable, this.#press)
      : this.#selectWord(this.#press)
    await selecting.catch(this.reportFailure)
    // A press that has come meanwhile is stopped by its own release.
    if (!this.isPressed) this.stopDrawing()
  }

  async #placeCaret({ pageView, point }: Place): Promise<void> {
    const count = this.#selectionCount
    const index = await findCaretAt(pageView, point)
    if (count !== this.#selectionCount || !(this.isPressed || this.isReleased)) return
    // Several moves may ask for the caret of a page that a drag has entered before the first has its answer.
    if (this.#getWidgetsOn(pageView.id).length) return
    this.#showSelection(new TextSelection(index, index, { pageView }))
  }

  async #selectWord({ pageView, point }: Place): Promise<void> {
    const count = this.#selectionCount
    const { pdfPage } = pageView
    const [startIndex] = await pdfPage.getNearPointIndexes(...(await toTextPoint(pageView, point)))
    if (startIndex < 0) return
    const [start, end] = await pdfPage.selectTextService.getExpandWord({ pageIndex: pageView.id - 1, startIndex })
    if (count === this.#selectionCount) this.#showSelection(new TextSelection(start, end, { pageView }))
  }

  async #selectStructure(select: typeof selectSentence, { pageView, point }: Place): Promise<void> {
    const count = this.#selectionCount
    const { group, removeLineBreak } = await select(this.app, pageView, await toTextPoint(pageView, point))
    for (const selection of group.selections) {
      if (count !== this.#selectionCount) return
      this.removeLineBreak = removeLineBreak
      const widget = this.#showSelection(selection)
      this.options.onWidgetDrawEnd(widget)
      if (widget instanceof TextSelectionWidget) await widget.settled()
    }
  }

  #showSelection(selection: TextSelection): AnnotationWidget {
    const { pageView, pageNumber, point = [0, 0] } = selection
    const data: TextSelectionData = {
      id: generateId('widget'),
      annotationType: AnnotationType.SelectText,
      subtype: 'SelectText',
      rect: [...point, ...point],
      pageNumber,
      selection,
    }
    return this.startWidget(data, pageView)
  }

  // Drag

  override onMousemove(event: MouseEvent): void {
    const place = this.#getPlace(event)
    if (!place || event.altKey) return
    this.cursorPageNumber = place.pageView.id
    const { session } = this
    const hasMoved = session && !this.#isMissMove(place)
    if (hasMoved) session.drawing(event)
    // The session outlives the release, but what is selected must stay as it was released.
    if (hasMoved && this.isPressed) {
      this.#followPointer(place)
      return
    }
    const layer = this.getLayer(this.cursorPageNumber)
    if (layer) this.#hoverCursor.follow(layer, place.point)
  }

  #trackPointer(move: MouseEvent): void {
    this.#lastMove = move
    if (this.session && this.isPressed) this.#autoScroller.follow(this.session, move.clientY)
  }

  /** Pages that pass under a resting pointer send no moves, and would be missing from the selection. */
  #onScroll(): void {
    const move = this.#lastMove
    if (!move || !this.#dragEnd || !this.isPressed) return
    const place = this.#getPlace(move, document.elementFromPoint(move.clientX, move.clientY))
    if (place) this.#followPointer(place)
  }

  #followPointer(place: Place): void {
    this.#dragTo(place).then(() => {
      if (this.isPressed) this.#syncAcrossPageSelections()
    }, this.reportFailure)
  }

  #isMissMove({ pageView, point }: Place): boolean {
    const press = this.#press
    if (pageView !== press?.pageView) return false
    return point.every((value, axis) => Math.abs(value - press.point[axis]) < DRAG_THRESHOLD)
  }

  async #dragTo(place: Place): Promise<void> {
    this.#dragEnd = place
    this.#removeWidgetsOutsideRange()
    const widget = this.#getWidgetsOn(place.pageView.id).at(0)
    if (widget) {
      this.currentDrawing = widget
      await widget.drawing(...place.point)
    } else if (this.session?.clickTimes === 1 && place.pageView !== this.#press?.pageView) {
      await this.#placeCaret(place)
      this.#removeWidgetsOutsideRange()
      // Only then is the length of its page known, without which it cannot be joined to the other pages.
      await this.#getWidgetsOn(place.pageView.id).at(0)?.settled()
    }
  }

  /** The page on which the drag began, and the one it has got to. */
  get #draggedPages(): [begin: number, current: number] | null {
    return this.#press && this.#dragEnd && [this.#press.pageView.id, this.#dragEnd.pageView.id]
  }

  #removeWidgetsOutsideRange(): void {
    const pages = this.#draggedPages
    if (!pages) return
    this.#removeWidgets(({ pageNumber }) => pageNumber < Math.min(...pages) || pageNumber > Math.max(...pages))
  }

  /** The pointer may have passed a page in its margin, or the view may have jumped over it. */
  async #addPagesBetween(begin: number, current: number): Promise<void> {
    const count = this.#selectionCount
    const isWanted = (pageNumber: number) => {
      const pages = this.#draggedPages ?? []
      const isBetween = pageNumber > Math.min(...pages) && pageNumber < Math.max(...pages)
      return count === this.#selectionCount && isBetween && this.#getWidgetsOn(pageNumber).length === 0
    }
    for (const pageNumber of range(begin, current).filter(isWanted)) {
      const pageView = await requirePageView(this.app, pageNumber)
      const charCount = hasText(pageView) ? await pageView.pdfPage.getCharCount() : 0
      if (!hasText(pageView) || !charCount || !isWanted(pageNumber)) continue
      const { currentDrawing } = this
      this.#showSelection(new TextSelection(0, 0, { pageView }))
      this.currentDrawing = currentDrawing
    }
  }

  async #syncPages(): Promise<void> {
    if (this.#draggedPages) await this.#addPagesBetween(...this.#draggedPages)
    const pages = this.#draggedPages
    if (!pages) return
    for (const widget of this.drawingWidgets) {
      const { selection, pageNumber, pageCharCount: charCount } = widget
      // On the first and the last page the pointer may not have met any text.
      const isPartOfDrag = !pages.includes(pageNumber) || selection.head >= 0
      if (!charCount || !isPartOfDrag) continue
      const ends = spanAcrossPages(selection, { pageNumber, charCount }, ...pages)
      if (ends.anchor !== selection.anchor || ends.head !== selection.head) widget.updateSelection(ends)
    }
  }

  // Release

  override async drawingEnd(release?: MouseEvent): Promise<void> {
    this.isPressed = false
    this.#autoScroller.stop()
    if (this.#dragEnd) {
      await this.#finishDrag((release && this.#getPlace(release)) ?? this.#dragEnd).catch(this.reportFailure)
      if (!this.isReleased) return
    }
    const widget = this.currentDrawing
    if (widget instanceof TextSelectionWidget && widget.text) {
      this.eventBus.dispatch(ViewerEventName.TEXT_SELECTED, widget)
    }
    await super.drawingEnd()
  }

  override stopDrawing(): void {
    this.#autoScroller.stop()
    this.#syncAcrossPageSelections.cancel()
    super.stopDrawing()
  }

  /** The last move may still wait for a busy engine, and the view may have scrolled under the pointer since. */
  async #finishDrag(end: Place): Promise<void> {
    const follow = () => this.#dragTo(end)
    // Twice: on a page just entered the first may only get its widget, which an earlier move has placed.
    const steps = [() => this.session?.dataLoaded, follow, follow, () => this.#syncPages()]
    for (const step of steps) {
      await step()
      await Promise.all(Array.from(this.drawingWidgets, (widget) => widget.settled()))
      if (!this.isReleased) return
    }
    // Released in the margin of a further page, the selection ends on the last page on which it has text.
    const withText = [...this.drawingWidgets].filter(({ text }) => text)
    const last = minBy(withText, ({ pageNumber }) => Math.abs(pageNumber - end.pageView.id))
    if (!last) return
    this.#removeWidgets(({ text, pageNumber }) => !text && pageNumber === end.pageView.id)
    this.currentDrawing = last
  }

  #getPlace(event: MouseEvent, target = event.target): Place | null {
    const pageNumber = this.getPageNumberByEventTarget(target)
    const pageView = pageNumber ? this.getPageView(pageNumber - 1) : undefined
    return hasText(pageView) ? { pageView, point: this.getPoint(event, pageView.id) } : null
  }

  #getWidgetsOn(pageNumber: number): TextSelectionWidget[] {
    return [...this.drawingWidgets].filter((widget) => widget.pageNumber === pageNumber)
  }

  #removeWidgets(isToGo: (widget: TextSelectionWidget) => boolean): void {
    for (const widget of this.drawingWidgets) {
      if (!isToGo(widget)) continue
      this.drawingWidgets.delete(widget)
      this.uiManager.removeWidget(widget)
    }
  }
}
