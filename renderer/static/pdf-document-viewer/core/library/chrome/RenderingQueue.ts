import { type PDFPageProxy, RenderingCancelledException } from '../pdfLibrary'
import { PDFPageView, type PDFViewer, RenderingStates } from '../viewerComponents'

/** After this many milliseconds without anything to draw, cached resources are given up. */
const IDLE_DELAY = 30_000

/** A page view or a thumbnail. */
export interface RenderableView {
  /** The page number. */
  id: number
  renderingId: string
  renderingState: number
  resume?: (() => void) | null
  draw(): Promise<void>
}

interface PageView extends RenderableView {
  /** Null until the page has been loaded. */
  pdfPage: PDFPageProxy | null
  setPdfPage(pdfPage: PDFPageProxy): void
  reset(): void
}

export interface VisibleViews {
  /** The most visible first. */
  views: { view: PageView }[]
  first?: { id: number }
  last?: { id: number }
}

/** Decides what is drawn next: visible pages, then the page that scrolling will reach, then thumbnails. */
export class RenderingQueue {
  isThumbnailViewEnabled = false
  printing = false
  onIdle: (() => void) | null = null
  #pdfViewer: PDFViewer | null = null
  #thumbnailViewer: { forceRendering(): boolean } | null = null
  #currentRenderingId: string | null = null
  readonly #loading = new WeakSet<PageView>()
  /** Pages that could not be loaded or drawn. They count as finished, or they would be tried without end. */
  readonly #failed = new Set<Pick<PageView, 'reset'>>()
  #pagesInSight = ''
  #idleTimer: ReturnType<typeof setTimeout> | undefined

  setViewer(pdfViewer: PDFViewer) {
    this.#pdfViewer = pdfViewer
  }

  setThumbnailViewer(thumbnailViewer: { forceRendering(): boolean }) {
    this.#thumbnailViewer = thumbnailViewer
  }

  hasViewer() {
    return this.#pdfViewer !== null
  }

  isHighestPriority(view: RenderableView) {
    return view.renderingId === this.#currentRenderingId
  }

  renderHighestPriority(visiblePages?: VisibleViews) {
    this.cancelIdle()
    if (!this.#pdfViewer?.pdfDocument || this.#pdfViewer.forceRendering(visiblePages)) return
    if (this.isThumbnailViewEnabled && this.#thumbnailViewer?.forceRendering()) return
    if (!this.printing && this.onIdle) this.#idleTimer = setTimeout(this.onIdle, IDLE_DELAY)
  }

  cancelIdle() {
    clearTimeout(this.#idleTimer)
  }

  /** `views` are all pages; `preRenderExtra` looks two pages ahead, which a spread needs. */
  getHighestPriority(visible: VisibleViews, views: PageView[], forwards: boolean, preRenderExtra = false) {
    const { first, last } = visible
    if (!first || !last) return null
    this.#retryFailedOnMove(`${first.id}-${last.id}`)
    const ahead = (distance: number) => views[(forwards ? last.id + distance : first.id - distance) - 1]
    const wanted: (PageView | undefined)[] = visible.views.map(({ view }) => view)
    wanted.push(ahead(1), preRenderExtra ? ahead(2) : undefined)
    const next = wanted.find((view) => view && view.renderingState !== RenderingStates.FINISHED) ?? null
    if (!next || next.pdfPage) return next
    void this.#loadPage(next)
    return null
  }

  /** Starts or resumes the view's drawing; false when it is drawn already. */
  renderView(view: RenderableView) {
    if (view.renderingState === RenderingStates.FINISHED) return false
    this.#currentRenderingId = view.renderingId
    if (view.renderingState === RenderingStates.PAUSED) view.resume?.()
    else if (view.renderingState === RenderingStates.INITIAL) void this.#draw(view)
    return true
  }

  /** The server may be back by the time the reader has moved on, and a page must not stay blank for good. */
  #retryFailedOnMove(pagesInSight: string) {
    if (pagesInSight === this.#pagesInSight) return
    this.#pagesInSight = pagesInSight
    for (const view of this.#failed) view.reset()
    this.#failed.clear()
  }

  /**
   * Left to the library, a page would be drawn on arrival even if it had been scrolled away or its
   * document closed meanwhile. Here the choice is made again.
   */
  async #loadPage(view: PageView) {
    const pdfDocument = this.#pdfViewer?.pdfDocument
    if (!pdfDocument || this.#loading.has(view)) return
    this.#loading.add(view)
    try {
      const pdfPage = await pdfDocument.getPage(view.id)
      if (!view.pdfPage) view.setPdfPage(pdfPage)
    } catch (error) {
      view.renderingState = RenderingStates.FINISHED
      if (pdfDocument === this.#pdfViewer?.pdfDocument) {
        this.#failed.add(view)
        console.error(`Loading page ${view.id} failed`, error)
      }
    }
    this.#loading.delete(view)
    this.renderHighestPriority()
  }

  async #draw(view: RenderableView) {
    const pdfDocument = this.#pdfViewer?.pdfDocument
    try {
      await view.draw()
    } catch (error) {
      const stillWanted =
        pdfDocument === this.#pdfViewer?.pdfDocument && !(error instanceof RenderingCancelledException)
      if (stillWanted) {
        if (view instanceof PDFPageView) this.#failed.add(view)
        console.error(`Drawing ${view.renderingId} failed`, error)
      }
    }
    this.renderHighestPriority()
  }
}
