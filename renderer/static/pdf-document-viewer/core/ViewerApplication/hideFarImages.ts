import type { PageView } from '../library/PageView'
import type { ViewerApplication } from './ViewerApplication'

/** In heights of the window: how far beyond it images are shown, for scrolling that runs ahead of its events. */
const MARGIN = 0.5

/**
 * Without a graphics card every canvas that might come into sight is copied anew for each frame, some fifteen of them.
 * `content-visibility` leaves out fewer and costs more than it saves; an observer reports after the frame was painted.
 */
export function hideFarImages({ eventBus, lifetime, pdfViewer }: ViewerApplication): void {
  function update() {
    const [top, bottom] = [-MARGIN * innerHeight, (1 + MARGIN) * innerHeight]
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
