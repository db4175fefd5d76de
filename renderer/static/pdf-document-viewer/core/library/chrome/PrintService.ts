import type { PDFDocumentProxy } from '../pdfLibrary'
import type { OptionalContentConfig } from '../viewerComponents'
import type { L10n } from './L10n'
import { OverlayManager } from './OverlayManager'

const POINTS_PER_INCH = 72

/** While the page's root has this class, the style sheet prints nothing but the print container. */
const PRINTING_CLASS = 'pdf-document-viewer-printing'

/** A page as it is printed: its size in points and its whole rotation. */
export interface PageOverview {
  width: number
  height: number
  rotation: number
}

/** Prints one document: draws each page into a picture, hands the pictures to the browser and clears up. */
export class PrintService {
  readonly #lifetime = new AbortController()
  readonly #overlayManager = new OverlayManager()

  constructor(
    private readonly pdfDocument: PDFDocumentProxy,
    private readonly pagesOverview: PageOverview[],
    private readonly printContainer: HTMLElement,
    private readonly printResolution: number,
    private readonly optionalContentConfigPromise: Promise<OptionalContentConfig | null>,
    private readonly l10n: L10n,
    private readonly overlay: HTMLElement,
  ) {}

  /** Settles when the browser has taken the pages or the user has cancelled; `destroy` then clears up. */
  async layout() {
    const { signal } = this.#lifetime
    const cancel = () => this.destroy()
    this.#overlayManager.open(this.overlay, cancel)
    this.overlay.querySelector('button')?.addEventListener('click', cancel, { signal })
    try {
      const layers = await this.#chooseLayers()
      for (const [index, overview] of this.pagesOverview.entries()) {
        this.#showProgress(index)
        await this.#addPage(index + 1, overview, layers)
      }
      this.#overlayManager.close(this.overlay)
      await this.#print()
    } catch (error) {
      if (!signal.aborted) throw error
    }
  }

  destroy() {
    if (this.#lifetime.signal.aborted) return
    this.#lifetime.abort()
    this.#overlayManager.close(this.overlay)
    this.#showProgress(0)
    this.printContainer.replaceChildren()
  }

  /** The paper shows the layers that the screen shows. The library keeps a choice of its own for each. */
  async #chooseLayers(): Promise<OptionalContentConfig> {
    const [onScreen, onPaper] = await Promise.all([
      this.optionalContentConfigPromise,
      this.pdfDocument.getOptionalContentConfig({ intent: 'print' }),
    ])
    for (const [id, { visible }] of onScreen ?? []) onPaper.setVisibility(id, visible, false)
    return onPaper
  }

  async #addPage(pageNumber: number, { rotation }: PageOverview, layers: OptionalContentConfig) {
    const { signal } = this.#lifetime
    const page = await this.pdfDocument.getPage(pageNumber)
    signal.throwIfAborted()
    const viewport = page.getViewport({
      scale: this.printResolution / POINTS_PER_INCH,
      rotation: (rotation + 360) % 360,
    })
    const canvas = document.createElement('canvas')
    canvas.width = Math.floor(viewport.width)
    canvas.height = Math.floor(viewport.height)
    await page.render({ canvas, viewport, intent: 'print', optionalContentConfigPromise: Promise.resolve(layers) })
      .promise
    // A drawn page keeps its pictures unpacked: those of a long scan would not fit into the engine's memory.
    page.cleanup()
    const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve))
    canvas.width = 0
    signal.throwIfAborted()
    if (!picture) throw new Error(`Page ${pageNumber} is too large to print`)

    const image = new Image()
    image.src = URL.createObjectURL(picture)
    signal.addEventListener('abort', () => URL.revokeObjectURL(image.src))
    // Not `decode()`, which would hold every page unpacked in memory.
    await new Promise((resolve, reject) => Object.assign(image, { onload: resolve, onerror: reject }))
    signal.throwIfAborted()
    const sheet = document.createElement('div')
    sheet.className = 'printedPage'
    sheet.append(image)
    this.printContainer.append(sheet)
  }

  /** The container stands directly in the body meanwhile: inside the viewer its ancestors would clip it. */
  #print() {
    const { signal } = this.#lifetime
    const home = this.printContainer.parentElement
    const viewerRoot = this.printContainer.previousElementSibling
    const { width, height } = this.pagesOverview[0]
    const paperStyle = document.createElement('style')
    paperStyle.textContent = `@page { size: ${width}pt ${height}pt; margin: 0 }`
    document.body.append(paperStyle, this.printContainer)
    document.documentElement.classList.add(PRINTING_CLASS)
    signal.addEventListener('abort', () => {
      document.documentElement.classList.remove(PRINTING_CLASS)
      paperStyle.remove()
      // A viewer that was taken down meanwhile does not get its container back.
      if (viewerRoot?.parentElement === home) home?.append(this.printContainer)
      else this.printContainer.remove()
    })
    return new Promise<void>((resolve) => {
      window.addEventListener('afterprint', () => resolve(), { signal })
      signal.addEventListener('abort', () => resolve())
      window.print()
    })
  }

  #showProgress(pagesDone: number) {
    const progress = Math.round((100 * pagesDone) / this.pagesOverview.length)
    this.overlay.querySelector('progress')?.setAttribute('value', String(progress))
    this.overlay
      .querySelector('.relative-progress')
      ?.replaceChildren(this.l10n.format('print_progress_percent', { progress }))
  }
}
