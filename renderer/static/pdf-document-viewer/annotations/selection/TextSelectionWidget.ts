import {
  type AnnotationData,
  HighlightAnnotationData,
  StrikeOutAnnotationData,
  type TextMarkupFields,
  UnderlineAnnotationData,
} from '@viewer/core/annotationRecords'
import {
  createSvgElement,
  createTextBoxRects,
  getBoundingRect,
  type OutlineType,
  type Point,
  type Rect,
  setAttributes,
  toPageRect,
} from '@viewer/core/viewerUtils'
import type { AnnotationService } from '../AnnotationService'
import { AnnotationWidget, type WidgetConfig, type WidgetData, type WidgetParameters } from '../AnnotationWidget'
import { findAnnotationLayer } from '../trackDrag'
import { getTextMarkupFields } from './getTextMarkupFields'
import { ARROW_KEYS, isArrowKey, isCopyKey, isScrollingKey, LayerKeyboard } from './LayerKeyboard'
import { findLineStops } from './lineStops'
import { moveSelection } from './moveSelection'
import { findCaretAt, type TextPageView } from './TextPageView'
import { TextSelection } from './TextSelection'
import type { SelectionEnds } from './TextSelectionBase'
import './selection.css'

/** In CSS pixels. */
const CARET_WIDTH = 2
const NO_LINE: OutlineType = [0, 0, 0, 0]

export interface TextSelectionData extends AnnotationData {
  selection: TextSelection
}

function readSelection(data: WidgetData): TextSelection {
  if ('selection' in data && data.selection instanceof TextSelection) return data.selection
  throw new TypeError('A text selection widget needs a selection')
}

/** The live selection of one page: its lines, its caret and its keys. It never becomes a record itself. */
export class TextSelectionWidget extends AnnotationWidget {
  selection = readSelection(this.data)
  previousSelection: TextSelection | null = null
  /** The text of what is shown. */
  text = ''
  /** A key is being carried out; further ones are dropped meanwhile. */
  loading = false
  /** Where the Up and Down keys stop, and the position of the caret's stop among them. */
  indexes: number[] = []
  keySteps = 0
  /** The work under way. None of these promises rejects. */
  readonly drawingTask = new Set<Promise<void>>()
  readonly cursor = createSvgElement('line', 'text-cursor')
  /** The outlines that are shown. A new `selection` has none of its own until the engine has answered. */
  #outlines: OutlineType[] = []
  /** Where the head was last told to go. */
  #latestPoint: Point | null = null
  readonly #keyboard = new LayerKeyboard((event) => this.#handleKeydown(event))

  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config)
    this.initializeByData(this.data)
    this.renderSelection(this.selection)
    this.initializeResources().catch((error) => this.#report(error))
    this.#bindKeyboard()
    this.#keyboard.focus()
  }

  override get defaultClasses(): string[] {
    return ['widget', 'selection-widget']
  }

  get annotationService(): AnnotationService {
    return this.parameters.annotationService
  }

  get pageView(): TextPageView {
    return this.selection.pageView
  }

  get pageCharCount(): number | null {
    return this.selection.pdfPage.charCount
  }

  get direction(): number {
    return Math.sign(this.selection.direction)
  }

  get isCursor(): boolean {
    return this.outline[0] === this.outline[2]
  }

  /** The drawer shows the text cursor on the layer while the pointer is over text. */
  get allowInsertCursor(): boolean {
    return findAnnotationLayer(this.dom)?.style.cursor === 'text'
  }

  override getOutlines(): OutlineType[] {
    return this.#outlines
  }

  // The toolbar stands at the last line.

  get ctrlBarPoint(): Point {
    const [x, y] = this.#lastLine
    return [x, y]
  }

  override get width(): number {
    return this.#lastLine[2] - this.#lastLine[0]
  }

  override get height(): number {
    return this.#lastLine[3] - this.#lastLine[1]
  }

  override async getToolbarPosition(): Promise<Point> {
    await this.settled()
    return this.ctrlBarPoint
  }

  get #lastLine(): OutlineType {
    return this.#outlines.at(-1) ?? NO_LINE
  }

  // Life

  override createContent(): DocumentFragment {
    const content = document.createDocumentFragment()
    content.append(this.cursor)
    return content
  }

  async initializeResources(): Promise<void> {
    await this.selection.pdfPage.getCharCount()
    await this.getNeighborIndexes(this.selection.head)
  }

  override updateByData(data: WidgetData): void {
    super.updateByData(data)
    this.selection = readSelection(data)
  }

  override async update(): Promise<void> {
    this.#bindKeyboard()
    await this.reselectText()
    this.updateToolbar()
  }

  select(): void {
    this.addClass('selected')
    this.#keyboard.focus()
  }

  unselect(): void {
    this.removeClass('selected')
  }

  override handleDrawEnd(): void {
    super.handleDrawEnd()
    this.settled().then(() => this.#announceChange())
  }

  /** A range is kept when it holds text, a caret when it was placed over text. */
  override async validate(): Promise<boolean> {
    await this.settled()
    return !this.destroyed && this.#outlines.length > 0 && (this.allowInsertCursor || this.text !== '')
  }

  override destroy(): void {
    this.#keyboard.unbind()
    super.destroy()
  }

  // Changing the selection

  /** Resolves when no work is under way any more. */
  async settled(): Promise<void> {
    while (this.drawingTask.size) await Promise.all(this.drawingTask)
  }

  /** Moves the head to a point of the layer. Of the points that come while earlier work is under way the last counts. */
  override async drawing(x: number, y: number): Promise<void> {
    if (this.destroyed) return
    const point: Point = [x, y]
    this.#latestPoint = point
    const earlier = Promise.all(this.drawingTask)
    return this.#track(async () => {
      await earlier
      if (this.destroyed || point !== this.#latestPoint) return
      const head = await findCaretAt(this.pageView, point)
      const { anchor } = this.selection
      if (head < 0 || head === this.selection.head) return
      // A drag that began beside the text selects from the first character it meets.
      if (anchor < 0) this.getNeighborIndexes(head).catch((error) => this.#report(error))
      await this.updateSelection({ anchor: anchor < 0 ? head : anchor, head })
    })
  }

  async updateSelection({ anchor, head }: SelectionEnds, scrollIntoView = false): Promise<void> {
    const previous = this.selection
    this.previousSelection = previous
    this.selection = previous.new({ anchor, head })
    await this.renderSelection(this.selection)
    if (this.destroyed) return
    if (scrollIntoView) this.cursor.scrollIntoView({ block: 'nearest' })
    if (anchor === previous.anchor && head === previous.head) return
    if (this.text) this.showToolbar()
    else this.hideToolbar()
    this.#announceChange()
  }

  /** Shows the same characters at the page's present zoom and rotation. */
  reselectText(): Promise<void> {
    return this.updateSelection(this.selection)
  }

  renderSelection(selection: TextSelection): Promise<void> {
    return this.#track(async () => {
      const [outlines, text] = await Promise.all([selection.getOutlines(), selection.getText()])
      const path = await selection.getCursorPath()
      if (selection !== this.selection || this.destroyed) return
      this.text = text
      this.#outlines = outlines
      this.updateOutline(getBoundingRect(outlines))
      const [x1, y1, x2, y2] = this.outline
      this.svg.replaceChildren(this.cursor, createTextBoxRects(outlines))
      this.moveTo(x1, y1)
      const [width, height] = [Math.max(CARET_WIDTH, x2 - x1), Math.max(selection.cursor.height, y2 - y1)]
      this.updateContainerSize({ width: `${width}px`, height: `${height}px` })
      if (path) setAttributes(this.cursor, { x1: path[0].x, y1: path[0].y, x2: path[1].x, y2: path[1].y })
    })
  }

  async getNeighborIndexes(start: number): Promise<number[]> {
    if (start < 0) return this.indexes
    this.indexes = await findLineStops(this.selection.pdfPage, start, 'center')
    this.keySteps = this.indexes.indexOf(start)
    return this.indexes
  }

  #bindKeyboard(): void {
    this.#keyboard.bind(this.pageView.annotationLayer?.div)
  }

  #handleKeydown(event: KeyboardEvent): void {
    // A page may hold two parts of one selection, and each key is meant once.
    if (event.defaultPrevented) return
    // The rest is the browser's: Tab, its search, its reload.
    if (!isCopyKey(event) && !isArrowKey(event) && !isScrollingKey(event)) return
    event.preventDefault()
    const charCount = this.pageCharCount
    if (charCount === null || this.loading) return
    if (isCopyKey(event)) this.copy()
    else if (isArrowKey(event) && this.selection.head >= 0) this.#moveByKey(event, charCount)
  }

  async #moveByKey(event: KeyboardEvent, charCount: number): Promise<void> {
    const { anchor, head } = this.selection
    const context = { hasText: this.text !== '', charCount, stops: this.indexes }
    const moved = moveSelection({ anchor, head, keySteps: this.keySteps }, event, context)
    if (!moved) return
    this.loading = true
    this.keySteps = moved.keySteps
    await this.#track(async () => {
      if (event.key === ARROW_KEYS.L || event.key === ARROW_KEYS.R) await this.getNeighborIndexes(moved.head)
      await this.updateSelection(moved, true)
    })
    this.loading = false
  }

  /** A failure leaves the selection as it is shown, and the next move or key tries again. */
  #track(work: () => Promise<void>): Promise<void> {
    const task = work()
      .catch((error) => this.#report(error))
      .finally(() => this.drawingTask.delete(task))
    this.drawingTask.add(task)
    return task
  }

  #report(error: unknown): void {
    if (!this.destroyed) console.error('The text selection could not be updated', error)
  }

  #announceChange(): void {
    if (!this.destroyed) this.config.events?.onSelectionChange?.(this)
  }

  // What is selected

  copy(): void {
    this.annotationService.copy()
  }

  override async getText(withNewline = false): Promise<string> {
    const { pdfPage, from, size } = this.selection
    return size ? pdfPage.getRangeText(from, size, withNewline) : ''
  }

  /** The lines in points of the unrotated page. */
  getViewBoxRects(): Rect[] {
    return this.#outlines.map((outline) => toPageRect(this.outlineViewportInfo, outline))
  }

  override toData(): WidgetData {
    return { ...super.toData(), rects: this.getViewBoxRects(), text: this.text }
  }

  genHighligtDatas(subj = 'Highlight'): HighlightAnnotationData {
    return new HighlightAnnotationData({ ...this.#markupFields, subj })
  }

  genUnderlineDatas(): UnderlineAnnotationData {
    return new UnderlineAnnotationData(this.#markupFields)
  }

  genStrikeOutDatas(): StrikeOutAnnotationData {
    return new StrikeOutAnnotationData(this.#markupFields)
  }

  get #markupFields(): TextMarkupFields {
    return getTextMarkupFields(this.toData(), this.pageInfo, this.authorInfo)
  }
}
