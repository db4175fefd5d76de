import type { ViewerConfiguration } from '@viewer/core/getViewerConfiguration'
import type { ChromeContext } from './ChromeContext'

/** In CSS pixels: the sidebar's buttons need this much. */
const MIN_WIDTH = 180

/** The handle at the sidebar's edge. The sidebar takes at most half of the viewer. */
export class SidebarResizer {
  constructor({ outerContainer, resizer }: ViewerConfiguration['sidebarResizer'], { eventBus, signal }: ChromeContext) {
    const follow = ({ pointerId, clientX }: PointerEvent) => {
      if (!resizer.hasPointerCapture(pointerId)) return
      const { left, width } = outerContainer.getBoundingClientRect()
      const sidebarWidth = Math.max(Math.min(clientX - left, width / 2), MIN_WIDTH)
      outerContainer.style.setProperty('--sidebar-width', `${Math.round(sidebarWidth)}px`)
    }
    const start = (press: PointerEvent) => {
      if (press.button !== 0) return
      press.preventDefault()
      resizer.setPointerCapture(press.pointerId)
    }
    resizer.addEventListener('pointerdown', start, { signal })
    resizer.addEventListener('pointermove', follow, { signal })
    // The pages are fitted once, at the end: drawing them at every step would make the handle lag.
    resizer.addEventListener('lostpointercapture', () => eventBus.dispatch('resize', { source: this }), { signal })
  }
}
