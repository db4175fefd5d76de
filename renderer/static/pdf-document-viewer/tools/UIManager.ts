import { copyTextToClipboard, ViewerEventName } from '@viewer/core/viewerUtils'
import type { AnnotationWidget } from '../annotations/AnnotationWidget'
import type { WidgetEvents } from '../annotations/annotationEvents'
import type { ToolbarOperations } from '../annotations/controlBar/OperationOption'
import type { PageAnnotationLayerBuilder } from '../annotations/PageAnnotationLayerBuilder'
import { TextSelectionWidget } from '../annotations/selection/TextSelectionWidget'
import type { PdfViewerApp } from '../application/PdfViewerApp'
import type { AnnotationData } from '../core/annotationRecords'
import type { PageView } from '../core/library/PageView'
import { ViewerEventBus } from '../core/library/ViewerEventBus'
import { createWidgetOnPage } from './drawing/createWidgetOnPage'
import { getPageNumberOfTarget } from './drawing/eventTargets'
import { TextDiffDrawer } from './drawing/TextDiffDrawer'
import { TextSelectionDrawer } from './drawing/TextSelectionDrawer'
import { VertexDrawer } from './drawing/VertexDrawer'
import { WidgetDrawer } from './drawing/WidgetDrawer'
import { WidgetManager } from './WidgetManager'
import { WidgetToolbars } from './WidgetToolbars'

/** Drawers by parent kind. Every other kind is drawn by press, drag and release, which is what `WidgetDrawer` does. */
const DRAWERS: Readonly<Partial<Record<string, typeof WidgetDrawer>>> = {
  SelectText: TextSelectionDrawer,
  TextDiff: TextDiffDrawer,
  PolyLine: VertexDrawer,
  Polygon: VertexDrawer,
}

const byPage = (a: AnnotationWidget, b: AnnotationWidget) => a.pageNumber - b.pageNumber

/**
 * Decides what a gesture on the pages makes, and keeps the widgets that result. It only announces on its bus: the
 * application listens there and calls back to show, keep or convert a widget.
 */
export class UIManager {
  readonly app: PdfViewerApp
  readonly rootEle: HTMLElement
  readonly eventBus = new ViewerEventBus<WidgetEvents>()
  readonly widgetManager = new WidgetManager()
  readonly widgetToolbars: WidgetToolbars
  #currentAnnotType = 'Null'
  #parentAnnotType = 'Null'
  #currentDrawer: WidgetDrawer | null = null
  /** The part of the text selection that carries the toolbar. */
  #activeTextWidget: AnnotationWidget | null = null

  constructor({ app }: { app: PdfViewerApp }) {
    this.app = app
    this.rootEle = app.appConfig.appContainer
    this.widgetToolbars = new WidgetToolbars(app)
    this.setCurrentAnnotType('SelectText', 'SelectText')
  }

  reset(startOver = true): void {
    this.eventBus.clear()
    this.#removeDrawer()
    this.widgetManager.destroy()
    this.#activeTextWidget = null
    this.widgetToolbars.clear()
    this.#currentAnnotType = 'Null'
    this.#parentAnnotType = 'Null'
    if (startOver) this.setCurrentAnnotType('SelectText', 'SelectText')
  }

  destroy(): void {
    this.reset(false)
  }

  // Pages

  readonly getPageView = (index: number): PageView | undefined => this.app.pages[index]

  readonly getPageLayer = (pageNumber: number): PageAnnotationLayerBuilder | undefined =>
    this.app.getPageLayer(pageNumber)

  getPageNumberByEventTarget(target?: EventTarget | null): number | null {
    return getPageNumberOfTarget(target, 'annotation-canvas')
  }

  // The kind being drawn

  /** The name of a kind, or a custom type. */
  get currentAnnotType(): string {
    return this.#currentAnnotType
  }

  setCurrentAnnotType(type: string, parentType: string): void {
    if (type === this.#currentAnnotType) return
    this.#currentAnnotType = type
    this.parentAnnotType = parentType
  }

  /** The built-in kind that decides the drawer. */
  get parentAnnotType(): string {
    return this.#parentAnnotType
  }

  set parentAnnotType(kind: string) {
    if (kind === this.#parentAnnotType) return
    this.#removeDrawer()
    if (kind === 'TextDiff' || this.#parentAnnotType === 'TextDiff') this.cancelFocusAnnots()
    this.#parentAnnotType = kind
    if (kind !== 'Null') this.#installDrawer()
    const extension = kind === 'TextDiff' ? this.app.textDiffExtension : this.app.popupListExtension
    extension?.activate()
  }

  get isSelectTextMode(): boolean {
    return this.#parentAnnotType === 'SelectText'
  }

  /** Null while the kind is "Null". */
  get currentDrawer(): WidgetDrawer | null {
    return this.#currentDrawer
  }

  get currentAnnotLayer(): PageAnnotationLayerBuilder | undefined {
    return this.#currentDrawer?.currentAnnotLayer
  }

  stopDrawing(): void {
    this.#currentDrawer?.stopDrawing()
  }

  readonly onWidgetCreate = (widget: AnnotationWidget): void => {
    widget.handleDrawStart()
    this.eventBus.dispatch(ViewerEventName.WIDGET_CREATED, widget)
  }

  readonly onWidgetDrawing = (x: number, y: number, x0: number, y0: number): void => {
    this.#currentDrawer?.currentDrawing?.drawing(x, y, x0, y0)
  }

  readonly onWidgetDrawEnd = (widget: AnnotationWidget): void => {
    widget.handleDrawEnd()
    this.eventBus.dispatch(ViewerEventName.WIDGET_DRAWING_END, widget)
  }

  #installDrawer(): void {
    const Drawer = DRAWERS[this.#parentAnnotType] ?? WidgetDrawer
    const { rootEle: container, getPageView, eventBus, onWidgetCreate, onWidgetDrawing, onWidgetDrawEnd } = this
    this.#currentDrawer = new Drawer({
      container,
      getPageView,
      eventBus,
      uiManager: this,
      onWidgetCreate,
      onWidgetDrawing,
      onWidgetDrawEnd,
      textDiffUIService: this.app.textDiffExtension?.textDiffUIService,
    })
    this.#currentDrawer.bindEvent()
  }

  #removeDrawer(): void {
    this.#currentDrawer?.destroy()
    this.#currentDrawer = null
  }

  // Widgets

  addWidget(widget: AnnotationWidget): void {
    this.widgetManager.add(widget)
  }

  getWidget(id: string): AnnotationWidget | undefined {
    return this.widgetManager.get(id)
  }

  /** On a page that has not been drawn yet, the widget appears when its layer does. */
  renderWidget(widget: AnnotationWidget): void {
    this.getPageLayer(widget.pageNumber)?.renderWidget(widget)
    this.addWidget(widget)
  }

  removeWidget(widget: AnnotationWidget): void {
    this.destroyWidgetToolbar(widget)
    this.widgetManager.remove(widget)
  }

  async validWiget(widget: AnnotationWidget): Promise<boolean> {
    return widget.validate()
  }

  cancelFocusAnnots(): void {
    for (const element of this.app.getFocusAnnotation()) element.focus = false
  }

  toggleHiddenTextDiffAnnotations(hidden: boolean): void {
    this.rootEle.classList.toggle('hidden-text-diff-annots', hidden)
  }

  // Toolbars of widgets

  createWidgetToolbar(widget: AnnotationWidget, operations?: ToolbarOperations, focus = true): Promise<void> {
    operations ??= this.app.getToolbarOperations({ subtype: this.#parentAnnotType, editable: widget.editable })
    return this.widgetToolbars.create(widget, operations, focus)
  }

  destroyWidgetToolbar(widget: AnnotationWidget): void {
    this.widgetToolbars.destroy(widget)
  }

  hideWidgetToolbar(widget: AnnotationWidget): void {
    this.widgetToolbars.get(widget)?.hide()
  }

  showWidgetToolbar(widget: AnnotationWidget): void {
    this.widgetToolbars.get(widget)?.show()
  }

  syncToolbarPosition(widget: AnnotationWidget): void {
    this.widgetToolbars.place(widget)
  }

  // The selected text

  get #textDrawer(): TextSelectionDrawer | null {
    return this.#currentDrawer instanceof TextSelectionDrawer ? this.#currentDrawer : null
  }

  get selectTextWidgets(): ReadonlySet<TextSelectionWidget> {
    return this.#textDrawer?.drawingWidgets ?? new Set()
  }

  get hasDraggedOverText(): boolean {
    return this.#textDrawer?.hasDragged ?? false
  }

  /** In page order. A lone caret is no selection. */
  get sortedTextWidgets(): TextSelectionWidget[] {
    const widgets = [...this.selectTextWidgets]
    return widgets.length === 1 && widgets[0].isCursor ? [] : widgets.sort(byPage)
  }

  get sortedFocusedWidgets(): AnnotationWidget[] {
    const focused = this.app.getFocusAnnotation()
    return focused.flatMap(({ widget }) => widget ?? []).sort(byPage)
  }

  get selectedWidgets(): AnnotationWidget[] {
    const textWidgets = this.sortedTextWidgets
    return textWidgets.length ? textWidgets : this.sortedFocusedWidgets
  }

  forEachTextWidget(callback: (widget: TextSelectionWidget) => void): void {
    for (const widget of this.sortedTextWidgets) callback(widget)
  }

  /** Gives the toolbar and the keyboard to one page's part of the selection. */
  selectTextAcrossPages(widget: AnnotationWidget): void {
    const previous = this.#activeTextWidget
    if (previous && previous !== widget) {
      this.destroyWidgetToolbar(previous)
      if (previous instanceof TextSelectionWidget) previous.unselect()
    }
    this.#activeTextWidget = widget
    if (!(widget instanceof TextSelectionWidget)) return
    widget.select()
    this.createWidgetToolbar(widget, undefined, widget.selection.size > 0)
  }

  async getSelectedText(): Promise<string> {
    const texts = await Promise.all(this.selectedWidgets.map((widget) => widget.getText()))
    // A page number at a page's end would become a part of the number that the next page begins with.
    const text = texts.reduce(
      (before, next) => `${before}${/\d$/.test(before) && /^\d/.test(next) ? '\n' : ''}${next}`,
      '',
    )
    return this.#currentDrawer?.removeLineBreak ? text.replaceAll('\n', '') : text
  }

  async copy(): Promise<void> {
    copyTextToClipboard(await this.getSelectedText())
    this.eventBus.dispatch(ViewerEventName.TEXT_COPIED, this.selectedWidgets)
    this.#textDrawer?.clearDrawingWidgets()
  }

  highlightText(kind: 'Highlight' | 'Rect' = 'Highlight'): void {
    this.#markSelectedText((widget) => widget.genHighligtDatas(kind))
  }

  underline(): void {
    this.#markSelectedText((widget) => widget.genUnderlineDatas())
  }

  strikeOut(): void {
    this.#markSelectedText((widget) => widget.genStrikeOutDatas())
  }

  #markSelectedText(makeRecord: (widget: TextSelectionWidget) => AnnotationData): void {
    // The caret on a page that a drag has merely crossed would become a mark that nobody can see or delete.
    const parts = this.sortedTextWidgets.filter(({ isCursor }) => !isCursor)
    const marks = parts.map((part) => {
      const mark = createWidgetOnPage(this, makeRecord(part), part.pageView)
      this.onWidgetCreate(mark)
      mark.handleDrawEnd()
      return mark
    })
    if (marks.length === 1) this.eventBus.dispatch(ViewerEventName.WIDGET_DRAWING_END, marks[0])
    else this.eventBus.dispatch(ViewerEventName.ACROSS_PAGE_WIDGETS_DRAWING_END, marks)
    this.#textDrawer?.clearDrawingWidgets()
  }
}
