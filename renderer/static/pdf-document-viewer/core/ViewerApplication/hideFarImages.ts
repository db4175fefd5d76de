import type { PageView } from '../library/PageView'
import type { ViewerApplication } from './ViewerApplication'

/** How far beyond its edges the window shows images, for what is scrolled faster than the observer reports. */
const MARGIN = '50%'

/**
 * Without a graphics card every canvas that might come into sight is copied anew for each frame, some fifteen of them.
 * `content-visibility` would leave out fewer, and costs more than it saves.
 */
export function hideFarImages({ appConfig, eventBus, lifetime }: ViewerApplication): void {
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        if (target instanceof HTMLElement) target.style.visibility = isIntersecting ? '' : 'hidden'
      }
    },
    { root: appConfig.mainContainer, rootMargin: MARGIN },
  )
  const observe = ({ source: { canvas } }: { source: PageView }) => canvas && observer.observe(canvas)
  eventBus.on('pagerendered', observe, { signal: lifetime })
  lifetime.addEventListener('abort', () => observer.disconnect())
}
