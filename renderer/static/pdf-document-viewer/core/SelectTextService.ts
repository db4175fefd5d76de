import type { MessageData } from '../worker/EngineWorkerMessage'
import type { EngineViewerApp, ShownPage } from './EngineViewerApp'
import { convertToPdfRectangle } from './library/convertToPdfRectangle'
import type { PageViewport } from './library/pdfLibrary'
import type { TormelTransport } from './TormelTransport'
import { normalizeRect, normalizeRotation, type Point, type Rect, rotatePoint, rotateRect } from './viewerUtils'

export interface OriginalPageInfo {
  /** Size of the unrotated page in points. */
  width: number
  height: number
  /** The view's rotation plus the page's own, in degrees. */
  rotation: number
  pageNumber: number
}

type TextServiceApp = Pick<EngineViewerApp, 'pages' | 'tormelTransport'>

/** What answers the text questions of a page: this service, or one that holds recognised characters. */
export type TextService = Omit<SelectTextService, 'name' | 'app' | 'pdfiumTransport' | 'onAppCreated' | 'install'>

/** The built-in extension that answers text questions from the engine and converts between screen and page. */
export class SelectTextService {
  readonly name: string = 'selectText'
  app?: TextServiceApp

  /** Looked up each time, since every document has a transport of its own. */
  get pdfiumTransport(): TormelTransport {
    const transport = this.app?.tormelTransport
    if (!transport) throw new Error('This viewer has no engine to answer text questions')
    return transport
  }

  onAppCreated(app: TextServiceApp) {
    this.app = app
  }

  install(app: TextServiceApp) {
    this.app = app
  }

  async getAngle(pageIndex: number) {
    return this.pdfiumTransport.getPageAngle(pageIndex)
  }

  async getOriginalPageInfo(pageNumber: number): Promise<OriginalPageInfo> {
    const { width, height, rotation: viewRotation } = this.#getPage(pageNumber)
    const scale = this.#getScale(pageNumber)
    const rotation = normalizeRotation(viewRotation + (await this.getAngle(pageNumber - 1)))
    const [across, down] = rotation % 180 === 0 ? [width, height] : [height, width]
    return { width: across / scale, height: down / scale, rotation, pageNumber }
  }

  /** From CSS pixels of the page as shown to points of the unrotated page, origin top left. */
  convertToPDFPoint(x: number, y: number, { width, height, rotation, pageNumber }: OriginalPageInfo): Point {
    const scale = this.#getScale(pageNumber)
    return rotatePoint({ width, height, rotation: -rotation }, [x / scale, y / scale])
  }

  /** From points of the unrotated page to CSS pixels of the page as shown. */
  convertToViewportRectangle(rects: readonly Readonly<Rect>[], info: OriginalPageInfo): Rect[] {
    const scale = this.#getScale(info.pageNumber)
    return rects.map((rect) => {
      const [x1, y1, x2, y2] = rotateRect(info, rect)
      return normalizeRect([x1 * scale, y1 * scale, x2 * scale, y2 * scale])
    })
  }

  /** From CSS pixels of the page as shown to the rectangle that `getTextInRect` takes. */
  convertToPdfRectangle(rect: Readonly<Rect>, { viewport }: { viewport: PageViewport }): Rect {
    return convertToPdfRectangle(viewport, rect)
  }

  /** `rect` is in PDF space, y upward. */
  async getTextInRect(rect: Readonly<Rect>, pageIndex: number) {
    return this.pdfiumTransport.getTextAtRect({ index: pageIndex, rect })
  }

  /** Takes the same `rect`. */
  async touchesText(rect: Readonly<Rect>, pageIndex: number) {
    return (await this.getTextInRect(rect, pageIndex)) !== ''
  }

  async getCountChars(pageIndex: number) {
    return this.pdfiumTransport.getCountChars(pageIndex)
  }

  async getText(query: MessageData<'GetTextContent'>) {
    return this.pdfiumTransport.getText(query)
  }

  async getRects(query: MessageData<'GetTextRects'>) {
    return this.pdfiumTransport.getRects(query)
  }

  async getExpandSentence(query: MessageData<'GetExpandSentenceIndexRange'>) {
    return this.pdfiumTransport.getExpandSentence(query)
  }

  async selectTextInElementBlock(query: MessageData<'GetElementBlockIndexRange'>) {
    return this.pdfiumTransport.selectTextInElementBlock(query)
  }

  async getSentenceCountInText(text: string) {
    return this.pdfiumTransport.getSentenceCountInText(text)
  }

  async getNearPointIndexes(query: MessageData<'GetCharIndexNearPoint'>) {
    return this.pdfiumTransport.getIndexNearPoint(query)
  }

  async getExpandWord(query: MessageData<'GetExpandWordIndexRange'>) {
    return this.pdfiumTransport.getExpandWord(query)
  }

  async getNeighborIndexes(query: MessageData<'GetNeighborIndexes'>) {
    return this.pdfiumTransport.getNeighborIndexes(query)
  }

  async getTextInRectWithoutLineBreak(query: MessageData<'GetTextInRectWithoutLineBreak'>) {
    return this.pdfiumTransport.getTextInRectWithoutLineBreak(query)
  }

  /** CSS pixels to a point of the engine, which leaves out the factor by which a page may enlarge its units. */
  #getScale(pageNumber: number): number {
    const { scale, userUnit } = this.#getPage(pageNumber).viewport
    return scale * userUnit
  }

  #getPage(pageNumber: number): ShownPage {
    const page = this.app?.pages[pageNumber - 1]
    if (!page) throw new Error(`The document has no page ${pageNumber}`)
    return page
  }
}
