import type { PDFViewer } from '../viewerComponents'
import type { ChromeContext } from './ChromeContext'
import { PresentationModeState, ScrollMode, SpreadMode } from './viewModes'

/** A touchpad goes on sending wheel events after the flick that turned a page. In milliseconds. */
const WHEEL_PAUSE = 300

/** Shows one page at a time on the whole screen; a click or the wheel turns it. */
export class PresentationMode {
  #state: number = PresentationModeState.NORMAL
  #lastWheelTurn = 0
  #restoreView: (() => void) | null = null
  /** The number of the page in sight if that was not loaded when it was turned to. It counts as large as the first. */
  #unsizedPage = 0

  constructor(
    private readonly container: HTMLElement,
    private readonly pdfViewer: PDFViewer,
    private readonly context: ChromeContext,
  ) {
    const { signal, eventBus } = context
    container.addEventListener('fullscreenchange', this.#onFullscreenChange, { signal })
    container.addEventListener('click', this.#onClick, { signal })
    eventBus._on('pagechanging', this.#onPageChanging, { signal })
    eventBus._on('pagerender', this.#onPageRender, { signal })
  }

  get active() {
    return this.#state !== PresentationModeState.NORMAL
  }

  async request() {
    if (this.active || this.pdfViewer.pagesCount === 0) return
    const { pdfViewer } = this
    const { currentScaleValue, scrollMode, spreadMode } = pdfViewer
    this.#restoreView = () => Object.assign(pdfViewer, { scrollMode, spreadMode, currentScaleValue })
    this.#setState(PresentationModeState.CHANGING)
    try {
      await this.container.requestFullscreen()
    } catch {
      // The browser refuses without a gesture of the user; the view then stays as it is.
      this.#setState(PresentationModeState.NORMAL)
    }
  }

  turnByWheel({ deltaY, timeStamp }: WheelEvent) {
    if (deltaY === 0 || timeStamp - this.#lastWheelTurn < WHEEL_PAUSE) return
    this.#lastWheelTurn = timeStamp
    this.#turn(deltaY < 0)
  }

  readonly #onFullscreenChange = () => {
    if (!this.active) return
    const { container, pdfViewer } = this
    const entering = document.fullscreenElement === container
    const pageNumber = pdfViewer.currentPageNumber
    container.classList.toggle('pdfPresentationMode', entering)
    this.#setState(entering ? PresentationModeState.FULLSCREEN : PresentationModeState.NORMAL)
    if (entering) {
      pdfViewer.spreadMode = SpreadMode.NONE
      pdfViewer.scrollMode = ScrollMode.PAGE
      this.#fitPage()
      container.focus()
    } else {
      this.#restoreView?.()
    }
    pdfViewer.currentPageNumber = pageNumber
  }

  readonly #onPageChanging = ({ pageNumber }: { pageNumber: number }) => {
    this.#unsizedPage = this.pdfViewer.getPageView(pageNumber - 1)?.pdfPage ? 0 : pageNumber
  }

  readonly #onPageRender = ({ pageNumber }: { pageNumber: number }) => {
    if (pageNumber !== this.#unsizedPage) return
    this.#unsizedPage = 0
    // After the event's other listeners: a new scale begins the drawing anew.
    if (this.pdfViewer.isInPresentationMode) queueMicrotask(() => this.#fitPage())
  }

  readonly #onClick = ({ target, shiftKey }: MouseEvent) => {
    const onLink = target instanceof Element && target.closest('a[href]')
    if (this.active && !onLink) this.#turn(shiftKey)
  }

  #fitPage() {
    this.pdfViewer.currentScaleValue = 'page-fit'
  }

  #turn(backwards: boolean) {
    if (backwards) this.pdfViewer.previousPage()
    else this.pdfViewer.nextPage()
  }

  #setState(state: number) {
    this.#state = state
    this.context.eventBus.dispatch('presentationmodechanged', { source: this, state })
  }
}
