import type { PointColor } from '@engine/commands/results'
import { SelectTextAnnotationElement } from '@viewer/annotations/selection/SelectTextAnnotationElement'
import { TextSelectionWidget } from '@viewer/annotations/selection/TextSelectionWidget'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import type { ViewerEvents } from '@viewer/core/library/ViewerEvents'
import { debounce } from 'lodash-es'
import { DocumentExtension } from '../DocumentExtension'
import { readStyleInfo, type StyleInfo } from './readStyleInfo'

/** How long a selection has to rest, in milliseconds. Its paragraphs are read character by character. */
const REST_TIME = 200

export interface ShowStyleInfoOptions {
  onSelection?(styleInfo: StyleInfo): void
}

/** Tells the host the font and the spacing of the text that the user selects. */
export class ShowStyleInfo extends DocumentExtension {
  readonly name = 'ShowStyleInfo'
  readonly selectionHandlers: ((styleInfo: StyleInfo) => void)[] = []
  /** What was last reported. */
  styleInfo?: StyleInfo
  #runCount = 0

  constructor(options: ShowStyleInfoOptions = {}) {
    super()
    this.configure(options)
  }

  /** Adds a handler to those given before. */
  configure({ onSelection }: ShowStyleInfoOptions): void {
    if (onSelection) this.selectionHandlers.push(onSelection)
  }

  /** Pages count from 1; the point is in points of the unrotated page. */
  async getColorAtPoint(page: number, x: number, y: number): Promise<PointColor | null | undefined> {
    return this.app?.tormelTransport?.getColorAtPoint({ pageIndex: page - 1, x, y })
  }

  /** Accepted from hosts; the extension highlights nothing. */
  setHighlight(_value: unknown): void {}

  override onDocClosed(): void {
    super.onDocClosed()
    this.#runCount += 1
    this.styleInfo = {}
  }

  protected setUp(app: PdfViewerApp, closed: AbortSignal): void {
    const handleSelectionChange = debounce((source) => this.#report(source), REST_TIME)
    app.addEventListener('selection-changed', handleSelectionChange, { signal: closed })
    closed.addEventListener('abort', () => handleSelectionChange.cancel())
  }

  async #report(source: ViewerEvents['selection-changed']): Promise<void> {
    if (!(source instanceof TextSelectionWidget || source instanceof SelectTextAnnotationElement)) return
    const { selection, text } = source
    if (!selection || selection.from < 0) return
    const run = ++this.#runCount
    try {
      const styleInfo = await readStyleInfo(selection, text)
      if (run !== this.#runCount) return
      this.styleInfo = styleInfo
      for (const handle of this.selectionHandlers) handle(styleInfo)
    } catch (error) {
      if (run === this.#runCount) console.error('The style of the selection could not be reported', error)
    }
  }
}
