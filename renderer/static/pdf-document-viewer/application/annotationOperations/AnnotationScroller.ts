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
      this.#keepInView(element, options)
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
    // Going to a page scrolls the viewer alone. Where the host scrolls instead, nothing else would bring it into sight.
    view.div.scrollIntoView({ block: 'nearest' })
  }

  /**
   * A page before the element may be drawn later and then change its size, as one that the host turns does.
   * The element is followed until somebody else scrolls or zooms.
   */
  #keepInView(element: AnnotationElement, options?: ScrollIntoViewOptions): void {
    const { eventBus, appConfig } = this.app
    const measure = () => {
      // It moves with the pages, whether the viewer scrolls or its host.
      const { top } = appConfig.viewerContainer.getBoundingClientRect()
      return { top, place: element.container.getBoundingClientRect().top - top }
    }
    let last = measure()
    const follow = () => {
      const now = measure()
      const shift = Math.abs(now.place - last.place)
      // The browser itself may scroll by as much as the pages have shifted.
      const isScrolledAway = Math.abs(now.top - last.top) > shift + 1
      if (isScrolledAway || !element.container.isConnected) return this.cancel()
      if (shift >= 1) this.scrollIntoView(element, options)
      last = measure()
    }
    this.cancel()
    this.#waiting = new AbortController()
    const { signal } = this.#waiting
    window.addEventListener('scroll', follow, { capture: true, signal })
    eventBus.on('annotationlayerrendered', follow, { signal })
    for (const name of ['scalechanging', 'rotationchanging'] as const)
      eventBus.on(name, () => this.cancel(), { signal })
  }

  /** Shows an element's middle, or its beginning where it is taller than the viewer. */
  scrollIntoView({ container, outline }: AnnotationElement, options?: ScrollIntoViewOptions): void {
    const isTooTall = outline[3] - outline[1] > this.app.appConfig.mainContainer.clientHeight
    container.scrollIntoView(options?.block === 'center' && isTooTall ? { ...options, block: 'start' } : options)
  }

  cancel(): void {
    this.#waiting?.abort()
    this.#waiting = null
  }
}
