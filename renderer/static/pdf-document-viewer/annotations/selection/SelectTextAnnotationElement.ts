import type { IndexPair } from '@engine/commands/results'
import {
  type AnnotationData,
  genPopupData,
  HighlightAnnotationData,
  type PopupAnnotationData,
  StrikeOutAnnotationData,
  type TextMarkupFields,
  UnderlineAnnotationData,
} from '@viewer/core/annotationRecords'
import {
  AnnotationType,
  createSvgElement,
  createSvgRoot,
  createTextBoxRects,
  createTextCursor,
  getBoundingRect,
  getRectCenter,
  isPointInRects,
  normalizeRect,
  type OutlineType,
  type Point,
  type Rect,
  toPageRect,
  toViewRect,
  ViewerEventName,
} from '@viewer/core/viewerUtils'
import { AnnotationElement } from '../AnnotationElement'
import type { CustomAnnotClass, CustomAnnotConfig } from '../customTypes/CustomAnnotConfig'
import { createCustomClass } from '../customTypes/createCustomClass'
import type { ElementOptions, ElementParameters } from '../ElementParameters'
import { type Carets, getIndexAndCount, moveCaretsSideways } from './caretPairs'
import { getTextMarkupFields } from './getTextMarkupFields'
import { ARROW_KEYS, isArrowKey, isCopyKey, LayerKeyboard } from './LayerKeyboard'
import { findLineStops } from './lineStops'
import { hasText, type TextPageView } from './TextPageView'
import { TextSelection } from './TextSelection'
import './selection.css'

type MarkWithPopup = [mark: AnnotationData, popup: PopupAnnotationData]

/**
 * A text selection that a host has stored as a record. It selects from the first to the last character in the record's
 * `rects`, or else its `rect`, follows the arrow keys and takes no pointer events.
 */
export class SelectTextAnnotationElement extends AnnotationElement<null> {
  anchorIndex: IndexPair = [0, 0]
  focusIndex: IndexPair = [0, 0]
  text = ''
  selection: TextSelection | null = null
  cursor: SVGLineElement | null = null
  /** The keys act once it is known and the record has been found in the page's text. */
  charCount = 0
  /** A key is being carried out; further ones are dropped meanwhile. */
  loading = false
  /** Where the Up and Down keys stop, and the position of the focus among them. */
  indexes: number[] = []
  keySteps = 0
  /** The selected lines in points of the unrotated page, so that they hold at every zoom. */
  #lines: Rect[] = []
  /** The record from which the carets were taken. */
  #source: AnnotationData | null = null
  /** Lies at the layer's corner, so that its shapes are given in pixels of the layer. */
  readonly #svg = createSvgRoot()
  readonly #boxes = createSvgElement('g')
  readonly #keyboard = new LayerKeyboard((event) => this.#handleKeydown(event))

  constructor(parameters: ElementParameters, options?: ElementOptions) {
    super(parameters, options)
    this.isResizeEnable = false
    this.className.push('select-text')
    this.#svg.append(this.#boxes)
    this.container.append(this.#svg)
    this.buildView()
    this.updateViewByData(this.data)
  }

  createWidget(): null {
    return null
  }

  override updateViewByData(data: AnnotationData): void {
    this.#keyboard.bind(this.layer)
    // this record comes again whenever the page has been drawn.
    if (data === this.#source) this.#draw()
    else this.#selectRecord(data).catch((error) => this.#report(error))
  }

  override destroy(): void {
    this.#keyboard.unbind()
    this.container.remove()
    this.cursor = null
    super.destroy()
  }

  // Geometry, in CSS pixels of the page as shown

  get #outlines(): OutlineType[] {
    const view = this.viewportInfo
    return this.#lines.map((line) => toViewRect(view, line))
  }

  get #lastLine(): OutlineType {
    return this.#outlines.at(-1) ?? [0, 0, 0, 0]
  }

  override get outline(): OutlineType {
    return getBoundingRect(this.#outlines)
  }

  override get ctrlBarPoint(): Point {
    const [x, y] = this.#lastLine
    return [x, y]
  }

  override get width(): number {
    return this.#lastLine[2] - this.#lastLine[0]
  }

  override get height(): number {
    return this.#lastLine[3] - this.#lastLine[1]
  }

  // What is selected

  get #carets(): Carets {
    return { anchor: this.anchorIndex, focus: this.focusIndex }
  }

  get #pageView(): TextPageView | null {
    const { pageView } = this.parameters
    return hasText(pageView) ? pageView : null
  }

  get direction(): number {
    return Math.sign(this.focusIndex[1] - this.anchorIndex[1])
  }

  get allowInsertCursor(): boolean {
    return this.container.parentElement?.style.cursor === 'text'
  }

  getIndexAndCount(): [start: number, count: number] {
    return getIndexAndCount(this.#carets)
  }

  override check(): boolean {
    return this.allowInsertCursor || this.text !== ''
  }

  /** In points of the unrotated page. */
  getOutlines(): Rect[] {
    return structuredClone(this.#lines)
  }

  override async getText(): Promise<string> {
    return this.text
  }

  override toJSON(): AnnotationData & { text: string } {
    // Until the engine has answered, the record itself is all that is known.
    const geometry = this.#lines.length ? { rect: getBoundingRect(this.#lines), rects: this.getOutlines() } : {}
    return { ...super.toJSON(), ...geometry, text: this.text }
  }

  /** Copies what is selected in the viewer, which need not be this element's text. */
  copy(): void {
    this.annotationService.copy()
  }

  genHighligtDatas(kind = 'Highlight'): MarkWithPopup {
    return withPopup(new HighlightAnnotationData({ ...this.#markupFields, subj: kind }))
  }

  genUnderlineDatas(): MarkWithPopup {
    return withPopup(new UnderlineAnnotationData(this.#markupFields))
  }

  genStrikeOutDatas(): MarkWithPopup {
    return withPopup(new StrikeOutAnnotationData(this.#markupFields))
  }

  get #markupFields(): TextMarkupFields {
    return getTextMarkupFields(this.toJSON(), this.pageInfo, { author: this.author, authorID: this.data.authorID })
  }

  // Changing the selection

  /** Selects and draws what lies between the carets. */
  async reselectText(): Promise<void> {
    const pageView = this.#pageView
    if (!pageView) return
    const [start, count] = this.getIndexAndCount()
    const selection = new TextSelection(start, start + count, { pageView })
    this.selection = selection
    const text = await selection.getText()
    const outlines = await selection.getOutlines()
    if (selection !== this.selection || this.destroyed) return
    const view = this.viewportInfo
    this.text = text
    this.#lines = outlines.map((outline) => toPageRect(view, outline))
    this.#draw()
  }

  async getNeighborIndexes(start: number): Promise<number[]> {
    const pageView = this.#pageView
    if (!pageView) return this.indexes
    this.indexes = await findLineStops(pageView.pdfPage, start, 'corner')
    this.keySteps = this.indexes.indexOf(this.focusIndex[0])
    return this.indexes
  }

  async #selectRecord(data: AnnotationData): Promise<void> {
    this.#source = data
    const page = this.#pageView?.pdfPage
    if (!page) return
    const charCount = await page.getCharCount()
    const lines = (data.rects?.length ? data.rects : [data.rect]).map(normalizeRect)
    const isCovered = (char: Rect) => isPointInRects(getRectCenter(char), lines, 0)
    const chars = await page.getRangeRects(0, charCount)
    const [start, end] = [chars.findIndex(isCovered), chars.findLastIndex(isCovered) + 1]
    if (data !== this.#source || start < 0) return
    this.anchorIndex = [start, start]
    this.focusIndex = [end, end]
    await Promise.all([this.reselectText(), this.getNeighborIndexes(end)])
    this.charCount = charCount
  }

  #draw(): void {
    const outlines = this.#outlines
    this.#boxes.replaceChildren(createTextBoxRects(this.text ? outlines : []))
    this.#boxes.setAttribute('transform', this.getTransformStyleAttr())
    if (this.cursor) this.#placeCursor()
    this.onOutlineUpdated()
  }

  #placeCursor(): void {
    const isForward = this.direction > 0
    const line = this.#outlines.at(isForward ? -1 : 0)
    if (!line) return
    // The outline of a caret has no height of its own.
    const bottom = Math.max(line[3], line[1] + (this.text ? 0 : (this.selection?.cursor.height ?? 0)))
    this.cursor = createTextCursor(isForward ? 'end' : 'start', [line[0], line[1], line[2], bottom], this.cursor)
    this.#svg.append(this.cursor)
  }

  #handleKeydown(event: KeyboardEvent): void {
    const isCopy = isCopyKey(event)
    if (!this.charCount || !(isCopy || isArrowKey(event))) return
    // The keys are meant for the user's own selection, where there is one.
    if (this.layer?.querySelector(':scope > .selection-widget')) return
    event.preventDefault()
    if (this.loading) return
    if (isCopy) {
      this.copy()
      return
    }
    this.loading = true
    this.#moveByKey(event)
      .catch((error) => this.#report(error))
      .finally(() => {
        this.loading = false
      })
  }

  async #moveByKey(event: KeyboardEvent): Promise<void> {
    const isSideways = event.key === ARROW_KEYS.L || event.key === ARROW_KEYS.R
    const moved = isSideways
      ? moveCaretsSideways(this.#carets, event, { hasText: this.text !== '', charCount: this.charCount })
      : this.#stepToLine(event)
    if (!moved) return
    this.anchorIndex = moved.anchor
    this.focusIndex = moved.focus
    await Promise.all([this.reselectText(), isSideways && this.getNeighborIndexes(moved.focus[0])])
    if (this.destroyed) return
    if (!this.text) this.setCtrlBarVisibility(false)
    this.#placeCursor()
    this.cursor?.scrollIntoView({ block: 'nearest' })
    this.eventBus.dispatch(ViewerEventName.SELECTION_CHANGED, this)
  }

  #stepToLine({ key, shiftKey }: KeyboardEvent): Carets | null {
    const step = this.keySteps + (key === ARROW_KEYS.D ? 1 : -1)
    if (step < 0 || step >= this.indexes.length) return null
    this.keySteps = step
    const focus: IndexPair = [this.indexes[step], this.indexes[step]]
    return { anchor: shiftKey ? this.anchorIndex : focus, focus }
  }

  #report(error: unknown): void {
    if (!this.destroyed && this.container.isConnected) console.error('A stored selection could not be shown', error)
  }
}

function withPopup(mark: AnnotationData): MarkWithPopup {
  const popup = genPopupData(mark)
  mark.popupId = popup.id
  return [mark, popup]
}

export function createCustomSelectTextClass(config: CustomAnnotConfig): CustomAnnotClass {
  return createCustomClass(SelectTextAnnotationElement, AnnotationType.SelectText, config, {
    isResizeEnable: undefined,
  })
}
