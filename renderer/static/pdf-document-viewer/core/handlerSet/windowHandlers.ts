import type { ViewerEvents } from '../library/ViewerEvents'
import type { ViewerApplication } from '../ViewerApplication/ViewerApplication'

export type WindowHandlers = ReturnType<typeof createWindowHandlers>

/** How far a touchpad travels for one zoom step, in CSS pixels. One notch of a wheel is more, and counts as one step. */
const PIXELS_PER_ZOOM_STEP = 30

/** While the wheel turns the old pictures are stretched; the pages are drawn after this many quiet milliseconds. */
const ZOOM_DRAWING_DELAY = 150

const FITTING_SCALES = ['auto', 'page-fit', 'page-width']

/** The window's events. Every viewer of the page hears them, so each first asks whether it is meant. */
export function createWindowHandlers(app: ViewerApplication) {
  const isOnPages = ({ target }: Event) => target instanceof Node && app.appConfig.mainContainer.contains(target)

  function zoomByWheel({ deltaY, deltaMode, clientX, clientY }: WheelEvent) {
    const size = deltaMode === WheelEvent.DOM_DELTA_PIXEL ? Math.abs(deltaY) / PIXELS_PER_ZOOM_STEP : 1
    const ticks = -Math.sign(deltaY) * Math.min(size, 1)
    const sum = ticks * app._wheelUnusedTicks < 0 ? ticks : ticks + app._wheelUnusedTicks
    const steps = Math.trunc(sum)
    app._wheelUnusedTicks = sum - steps
    if (steps === 0) return
    // The library measures the point that stays in place from the container's offset parent.
    const container = app.appConfig.mainContainer
    const { left, top } = container.getBoundingClientRect()
    const origin = [clientX - left + container.offsetLeft, clientY - top + container.offsetTop]
    app.pdfViewer?.updateScale({ steps, origin, drawingDelay: ZOOM_DRAWING_DELAY })
  }

  return {
    webViewerResize(): void {
      const { pdfViewer } = app
      // A hidden viewer has no width to fit the pages to.
      if (!pdfViewer?.pagesCount || app.appConfig.mainContainer.clientWidth === 0) return
      if (FITTING_SCALES.includes(pdfViewer.currentScaleValue)) app.helper.webViewerScaleChanged({})
      pdfViewer.update()
    },

    webViewerHashchange({ hash }: ViewerEvents['hashchange']): void {
      // A fragment that starts with a slash is a route of the application, not a place in the document.
      if (!hash || hash.startsWith('/')) return
      if (!app.isInitialViewSet) app.initialBookmark = hash
      else if (!app.pdfHistory?.popStateInProgress) app.pdfLinkService?.setHash(hash)
    },

    /** A tab that is hidden may never be shown again. */
    webViewerVisibilityChange(): void {
      if (document.visibilityState === 'hidden') app.store?.flush()
    },

    webViewerWheel(event: WheelEvent): void {
      if (!isOnPages(event) || !app.pdfViewer?.pagesCount) return
      const { ctrlKey, metaKey } = app.supportedMouseWheelZoomModifierKeys
      if (app.pdfPresentationMode?.active) {
        event.preventDefault()
        app.pdfPresentationMode.turnByWheel(event)
      } else if ((event.ctrlKey && ctrlKey) || (event.metaKey && metaKey)) {
        event.preventDefault()
        zoomByWheel(event)
      }
    },

    /** Two fingers would have the browser enlarge the whole page, toolbars included. */
    webViewerTouchStart(event: TouchEvent): void {
      if (event.touches.length > 1 && isOnPages(event)) event.preventDefault()
    },

    webViewerClick({ target }: MouseEvent): void {
      const menu = app.secondaryToolbar
      if (menu?.isOpen && target instanceof Node && !menu.contains(target)) menu.close()
    },
  }
}
