import { type PDFDocumentProxy, RenderingCancelledException } from '../pdfLibrary'
import { RenderingStates } from '../viewerComponents'
import type { RenderableView } from './RenderingQueue'

/** In CSS pixels; the style sheet shows the picture at this width. */
const THUMBNAIL_WIDTH = 98

/** The small picture of one page, as a button. */
export class Thumbnail implements RenderableView {
  readonly element = document.createElement('button')
  readonly renderingId: string
  renderingState: number = RenderingStates.INITIAL
  #rotation = 0
  #cancelDrawing: (() => void) | null = null

  constructor(
    readonly id: number,
    private readonly pdfDocument: PDFDocumentProxy,
    private readonly onDrawn: (pdfPage: unknown) => void,
  ) {
    this.renderingId = `thumbnail${id}`
    this.element.type = 'button'
    this.element.className = 'thumbnail'
    this.element.dataset.pageNumber = String(id)
  }

  setLabel(label: string, title: string) {
    this.element.dataset.label = label
    this.element.title = title
  }

  /** Drops the picture; the next drawing shows the page turned by `rotation` beyond its own. */
  reset(rotation: number) {
    this.#cancelDrawing?.()
    this.#rotation = rotation
    this.renderingState = RenderingStates.INITIAL
    this.element.replaceChildren()
  }

  async draw() {
    const drawing = new AbortController()
    this.#cancelDrawing = () => drawing.abort()
    this.renderingState = RenderingStates.RUNNING
    try {
      await this.#paint(drawing.signal)
    } catch (error) {
      if (!drawing.signal.aborted && !(error instanceof RenderingCancelledException)) throw error
    } finally {
      // A page that cannot be drawn counts as finished too, or the queue would try it for ever.
      if (!drawing.signal.aborted) this.renderingState = RenderingStates.FINISHED
    }
  }

  async #paint(signal: AbortSignal) {
    const page = await this.pdfDocument.getPage(this.id)
    signal.throwIfAborted()
    const rotation = (page.rotate + this.#rotation) % 360
    const scale = (THUMBNAIL_WIDTH * devicePixelRatio) / page.getViewport({ scale: 1, rotation }).width
    const viewport = page.getViewport({ scale, rotation })
    const canvas = document.createElement('canvas')
    canvas.width = Math.round(viewport.width)
    canvas.height = Math.max(Math.round(viewport.height), 1)
    const task = page.render({ canvas, viewport })
    signal.addEventListener('abort', () => task.cancel())
    await task.promise
    signal.throwIfAborted()
    this.#cancelDrawing = null
    this.element.replaceChildren(canvas)
    this.onDrawn(page)
  }
}
