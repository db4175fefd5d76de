import type { PageView } from '../library/PageView'
import type { ViewerApplication } from './ViewerApplication'

/** In heights of the window: how far beyond the viewer images are shown, for scrolling that runs ahead of its events. */
const MARGIN = 0.5

/**
 * Without a graphics card every canvas that might come into sight is copied anew for each frame, some fifteen of them.
 * `content-visibility` leaves out fewer and costs more than it saves; an observer reports after the frame was painted.
 * What the viewer shows is never far, even outside the window: its host may bring it into sight without telling it.
 */
export function hideFarImages({ appConfig, eventBus, lifetime, pdfViewer }: ViewerApplication): void {
  function update() {
    const viewer = appConfig.mainContainer.getBoundingClientRect()
    const [top, bottom] = [viewer.top - MARGIN * innerHeight, viewer.bottom + MARGIN * innerHeight]
    const drawnPages: Iterable<PageView> = pdfViewer?.getCachedPageViews() ?? []
    for (const { div, canvas } of drawnPages) {
      if (!canvas) continue
      const page = div.getBoundingClientRect()
      canvas.style.visibility = page.bottom > top && page.top < bottom ? '' : 'hidden'
    }
  }

  eventBus.on('updateviewarea', update, { signal: lifetime })
  eventBus.on('pagerendered', update, { signal: lifetime })
}
