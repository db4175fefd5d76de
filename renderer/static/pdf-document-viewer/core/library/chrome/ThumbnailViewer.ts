/*
 * Builds the list of page thumbnails on demand and decides which one is drawn next. The first
 * scrollThumbnailIntoView or getImage after setDocument creates the buttons and has them observed.
 * The observer keeps the set of visible pages and wakes the rendering queue, and forceRendering
 * picks from that set. Page numbers start at 1 while the thumbnail array starts at 0, hence the `-
 * 1` at the lookups. Labels and rotation belong to one document and must be set again after
 * setDocument.
 */
import type { PDFDocumentProxy } from '../pdfLibrary'
import { type PDFLinkService, RenderingStates } from '../viewerComponents'
import type { ChromeContext } from './ChromeContext'
import type { RenderingQueue } from './RenderingQueue'
import { Thumbnail } from './Thumbnail'

/**
 * No step is 0, so a falsy lookup means that the key is not handled here.
 */
const KEY_STEPS: Record<string, number> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

/** The sidebar's page pictures. Most viewers never show them, so nothing is built before the first look. */
export class ThumbnailViewer {
  #pdfDocument: PDFDocumentProxy | null = null
  #thumbnails: Thumbnail[] = []
  #pageLabels: string[] | null = null
  #rotation = 0
  #selected: Thumbnail | undefined
  readonly #visiblePages = new Set<number>()
  readonly #observer: IntersectionObserver

  constructor(
    private readonly container: HTMLElement,
    private readonly renderingQueue: RenderingQueue,
    private readonly linkService: PDFLinkService,
    private readonly context: ChromeContext,
  ) {
    const { eventBus, signal } = context
    // The margin counts thumbnails up to 200 pixels outside the visible part as visible, so they
    // are drawn before they scroll in.
    this.#observer = new IntersectionObserver(this.#onIntersection, { root: container, rootMargin: '200px' })
    // An IntersectionObserver takes no signal, so it is disconnected by hand.
    signal.addEventListener('abort', () => this.#observer.disconnect())
    container.addEventListener('click', this.#onClick, { signal })
    container.addEventListener('keydown', this.#onKeyDown, { signal })
    eventBus._on('optionalcontentconfigchanged', () => this.redraw(), { signal })
  }

  set pagesRotation(rotation: number) {
    if (rotation === this.#rotation) return
    this.#rotation = rotation
    this.redraw()
  }

  setDocument(pdfDocument: PDFDocumentProxy | null) {
    // Runs while the old thumbnails are still listed, because resetting them is what cancels their
    // running drawings.
    this.redraw()
    this.#observer.disconnect()
    // Page numbers left over from a longer document would have no thumbnail, and forceRendering
    // would fail on them.
    this.#visiblePages.clear()
    this.container.replaceChildren()
    this.#thumbnails = []
    this.#selected = undefined
    this.#pageLabels = null
    this.#rotation = 0
    this.#pdfDocument = pdfDocument
  }

  setPageLabels(labels: string[]) {
    // Labels may arrive before the thumbnails exist; #build shows them later.
    this.#pageLabels = labels
    this.#showLabels()
  }

  /** Marks the page's thumbnail as the current one and brings it into view. */
  scrollThumbnailIntoView(pageNumber: number) {
    this.#build()
    this.#selected?.element.removeAttribute('aria-current')
    // Undefined for a page outside the document; then no thumbnail is marked.
    this.#selected = this.#thumbnails[pageNumber - 1]
    this.#selected?.element.setAttribute('aria-current', 'page')
    this.#selected?.element.scrollIntoView({ block: 'nearest' })
  }

  /** The page's thumbnail as a data address, drawn first if need be. Nothing for a page that the document lacks. */
  async getImage(pageNumber: number): Promise<string | undefined> {
    this.#build()
    const thumbnail = this.#thumbnails[pageNumber - 1]
    if (!thumbnail) return undefined
    const findPicture = () => thumbnail.element.querySelector('canvas')
    // A drawing that is cancelled meanwhile ends without a canvas, and the answer is undefined.
    // Other drawing errors reject the promise.
    if (!findPicture()) await thumbnail.draw()
    return findPicture()?.toDataURL()
  }

  /** Draws the next visible thumbnail that lacks its picture; false when there is none. */
  forceRendering() {
    const next = [...this.#visiblePages]
      .sort((a, b) => a - b)
      .map((pageNumber) => this.#thumbnails[pageNumber - 1])
      .find((thumbnail) => thumbnail.renderingState !== RenderingStates.FINISHED)
    return next !== undefined && this.renderingQueue.renderView(next)
  }

  /** Drops every picture; the visible ones are drawn again when the rendering queue next runs. */
  redraw() {
    for (const thumbnail of this.#thumbnails) thumbnail.reset(this.#rotation)
  }

  /**
   * Does nothing without a document or when the thumbnails already exist, so callers need not
   * check.
   */
  #build() {
    const pdfDocument = this.#pdfDocument
    if (!pdfDocument || this.#thumbnails.length > 0) return
    for (let pageNumber = 1; pageNumber <= pdfDocument.numPages; pageNumber++) {
      const thumbnail = new Thumbnail(pageNumber, pdfDocument, (pdfPage) =>
        this.context.eventBus.dispatch('thumbnailrendered', { source: this, pageNumber, pdfPage }),
      )
      this.#thumbnails.push(thumbnail)
      this.container.append(thumbnail.element)
      this.#observer.observe(thumbnail.element)
    }
    // New thumbnails start at rotation 0; this hands them the current one.
    this.redraw()
    this.#showLabels()
  }

  #showLabels() {
    for (const thumbnail of this.#thumbnails) {
      // With `||` an empty label falls back to the page number as well.
      const page = this.#pageLabels?.[thumbnail.id - 1] || String(thumbnail.id)
      thumbnail.setLabel(page, this.context.l10n.format('thumb_page_title', { page }))
    }
  }

  readonly #onIntersection = (entries: IntersectionObserverEntry[]) => {
    for (const { target, isIntersecting } of entries) {
      // A report can still arrive for a thumbnail of the document before.
      if (!this.container.contains(target)) continue
      const pageNumber = pageNumberAt(target)
      if (isIntersecting) this.#visiblePages.add(pageNumber)
      else this.#visiblePages.delete(pageNumber)
    }
    // Runs after the whole batch, so the queue chooses from an up-to-date set.
    this.renderingQueue.renderHighestPriority()
  }

  readonly #onClick = ({ target }: MouseEvent) => {
    const pageNumber = pageNumberAt(target)
    if (pageNumber) this.linkService.goToPage(pageNumber)
  }

  /**
   * From page 3, ArrowDown gives index 3 - 1 + 1 = 3, which is page 4. Past either end there is no
   * thumbnail and nothing moves. The click goes through #onClick, so the viewer follows the focus.
   */
  readonly #onKeyDown = (event: KeyboardEvent) => {
    const step = KEY_STEPS[event.key]
    if (!step) return
    event.preventDefault()
    const next = this.#thumbnails[pageNumberAt(event.target) - 1 + step]
    next?.element.focus()
    next?.element.click()
  }
}

/** 0 outside a thumbnail. */
function pageNumberAt(target: EventTarget | null) {
  // `closest` also finds the button when the target is the canvas inside it.
  return Number((target instanceof Element && target.closest<HTMLElement>('.thumbnail')?.dataset.pageNumber) || 0)
}
