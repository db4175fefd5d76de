import type { IndexPair } from '@engine/commands/results'
import type { PageInfo } from '@viewer/annotations/PageInfo'
import { hasText } from '@viewer/annotations/selection/TextPageView'
import type { OcrTextExtension } from '@viewer/application/extensions/KnownExtensions'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import { SelectTextService } from '@viewer/core/SelectTextService'
import {
  getViewportInfo,
  isRectCovered,
  isRectIntersecting,
  normalizeRect,
  type Rect,
  toPageRect,
} from '@viewer/core/viewerUtils'
import type { MessageData } from '@viewer/worker/EngineWorkerMessage'
import {
  countSentences,
  findBlock,
  findColumn,
  findSentence,
  findWord,
  getCharIndexByPoint,
  joinTexts,
  type OcrPageChar,
  type OcrTextBlock,
  readText,
  toPageChars,
} from './pageChars'

type CharRun = MessageData<'GetTextRects'>
type CharPlace = MessageData<'GetElementBlockIndexRange'>

/**
 * Answers the text questions of a page from the characters that the host has recognised on it. Their boxes are
 * measured on the page as the document shows it, so a rotation of the page's own is already in them.
 */
export class SelectOcrTextService extends SelectTextService implements OcrTextExtension {
  override readonly name = 'selectOcrText'
  declare app?: PdfViewerApp
  /** By page index. */
  readonly chars = new Map<number, OcrPageChar[]>()
  /** Where the last point that was near a character lay. A point near none is answered with it. */
  preSelectIndex = 0
  readonly getCharIndexByPoint = getCharIndexByPoint
  #closedCount = 0

  /** `getTextBlocks` is asked each time a page has been drawn. Without it the host calls `insertTextBlocks`. */
  constructor(readonly getTextBlocks?: (pageIndex: number) => OcrTextBlock[] | Promise<OcrTextBlock[]>) {
    super()
  }

  override onAppCreated(app: PdfViewerApp): void {
    this.app = app
    app.addEventListener('pagerendered', (event) => this.onPagerendered(event), { signal: app.lifetime })
  }

  override install(app: PdfViewerApp): void {
    this.onAppCreated(app)
    for (const { id } of app.getMountedPages()) void this.onPagerendered({ pageNumber: id })
  }

  onDocClosed(): void {
    this.#closedCount += 1
    this.chars.clear()
    this.preSelectIndex = 0
  }

  // The characters

  async onPagerendered({ pageNumber }: { pageNumber: number }): Promise<void> {
    if (!this.getTextBlocks) return
    const closedCount = this.#closedCount
    try {
      const blocks = await this.getTextBlocks(pageNumber - 1)
      if (closedCount === this.#closedCount) this.insertTextBlocks(pageNumber - 1, blocks)
    } catch (error) {
      if (closedCount === this.#closedCount) console.error(`The text of page ${pageNumber} could not be loaded`, error)
    }
  }

  insertTextBlocks(pageIndex: number, blocks: readonly OcrTextBlock[]): void {
    const chars = toPageChars(blocks)
    this.chars.set(pageIndex, chars)
    // The page keeps the first count that it was told, which on a scan is 0.
    const view = this.app?.pages[pageIndex]
    if (hasText(view)) view.pdfPage.charCount = chars.length || null
  }

  getPageChars(pageIndex: number): OcrPageChar[] {
    return this.chars.get(pageIndex) ?? []
  }

  async getPageElements(pageIndex: number) {
    return this.pdfiumTransport.getElementBlockInfos(pageIndex)
  }

  // Geometry

  getPageAngle(_pageIndex: number): number {
    return 0
  }

  override async getAngle(pageIndex: number): Promise<number> {
    return this.getPageAngle(pageIndex)
  }

  override convertToPdfRectangle(rect: Readonly<Rect>, info: Pick<PageInfo, 'viewport' | 'rotation'>): Rect {
    return toPageRect(getViewportInfo(info, true), rect)
  }

  // Text

  override async getCountChars(pageIndex: number): Promise<number> {
    return this.getPageChars(pageIndex).length
  }

  override async getText(run: CharRun): Promise<string> {
    return readText(this.#slice(run))
  }

  /** Copies: callers widen the boxes of spaces in place. */
  override async getRects(run: CharRun): Promise<Rect[]> {
    return this.#slice(run).map(({ box }) => [...box])
  }

  override async getTextInRect(rect: Readonly<Rect>, pageIndex: number): Promise<string> {
    const area = normalizeRect(rect)
    const isInArea = ({ box }: OcrPageChar) => isRectCovered(box, area) || isRectCovered(area, box)
    return readText(this.getPageChars(pageIndex).filter(isInArea))
  }

  /** The little square around a pointer between two characters holds most of neither. */
  override async touchesText(rect: Readonly<Rect>, pageIndex: number): Promise<boolean> {
    return this.getPageChars(pageIndex).some(({ box }) => isRectIntersecting(box, rect))
  }

  override getTextInRectWithoutLineBreak(query: MessageData<'GetTextInRectWithoutLineBreak'>): Promise<string> {
    const [x1, y1, x2, y2] = query.rect
    return this.getTextInRect([x1, y1, x2, y2], query.pageIndex)
  }

  override async getNearPointIndexes(query: MessageData<'GetCharIndexNearPoint'>): Promise<IndexPair> {
    const { index, x, y, xTolerance, yTolerance } = query
    const pair = getCharIndexByPoint(this.getPageChars(index), x, y, xTolerance, yTolerance)
    if (pair[0] < 0) return [this.preSelectIndex, this.preSelectIndex + 1]
    this.preSelectIndex = pair[1]
    return pair
  }

  override async selectTextInElementBlock({ pageIndex, startIndex }: CharPlace): Promise<IndexPair> {
    return findBlock(this.getPageChars(pageIndex), startIndex)
  }

  override async getExpandSentence({ pageIndex, startIndex }: CharPlace): Promise<IndexPair> {
    return findSentence(this.getPageChars(pageIndex), startIndex)
  }

  override async getExpandWord({ pageIndex, startIndex }: CharPlace): Promise<IndexPair> {
    const chars = this.getPageChars(pageIndex)
    const segmented = await this.pdfiumTransport.getWordSegment(joinTexts(chars.slice(...findBlock(chars, startIndex))))
    return findWord(chars, startIndex, segmented.split(' '))
  }

  override async getNeighborIndexes({ pageIndex, start, direction }: MessageData<'GetNeighborIndexes'>) {
    return findColumn(this.getPageChars(pageIndex), start, direction)
  }

  override async getSentenceCountInText(text: string): Promise<number> {
    return countSentences(text)
  }

  #slice({ pageIndex, index, count }: CharRun): OcrPageChar[] {
    return this.getPageChars(pageIndex).slice(index, index + count)
  }
}
