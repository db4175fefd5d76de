import type { AnnotationElement } from '@viewer/annotations/AnnotationElement'
import { RenderingStates } from '@viewer/core/library/viewerComponents'
import type { PdfViewerApp } from '../PdfViewerApp'

/** Brings annotations into view. It waits for one page at most: a late page never undoes a newer request. */
export class AnnotationScroller {
  #waiting: AbortController | null = null

  constructor(private readonly app: PdfViewerApp) {}

  scrollTo(pageNumber: number, id: string, focus: boolean, options?: ScrollIntoViewOptions): void {
    const { app } = this
    const view = app.pages[pageNumber - 1]
    if (!view) return
    this.cancel()
    app.toolbarControl.goPageByNumber(pageNumber)

    const show = () => {
      const element = app.getAnnotationById(id)
      if (!element) return
      app.annotScrollIntoView(element, options)
      element.focus = focus
    }
    const isDrawn = view.renderingState === RenderingStates.FINISHED
    if (isDrawn && app.getAnnotationById(id)) {
      show()
      return
    }
    const onLayerRendered = (event: { pageNumber: number }) => {
      // A neighbour is often drawn first.
      if (!isDrawn && event.pageNumber !== pageNumber) return
      this.cancel()
      show()
    }
    this.#waiting = new AbortController()
    app.eventBus.on('annotationlayerrendered', onLayerRendered, { signal: this.#waiting.signal })
  }

  /** Of an element that is taller than the viewer, the beginning is shown instead of the middle. */
  scrollIntoView({ container, outline }: AnnotationElement, options?: ScrollIntoViewOptions): void {
    const isTooTall = outline[3] - outline[1] > this.app.appConfig.mainContainer.clientHeight
    container.scrollIntoView(options?.block === 'center' && isTooTall ? { ...options, block: 'start' } : options)
  }

  cancel(): void {
    this.#waiting?.abort()
    this.#waiting = null
  }
}
