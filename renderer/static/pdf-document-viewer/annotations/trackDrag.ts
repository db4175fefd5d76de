import type { Point } from '@viewer/core/viewerUtils'

/** Reports the pointer's moves over `surface` until the button is released, wherever that happens. */
export function trackDrag(surface: GlobalEventHandlers, onMove: (event: MouseEvent) => void, onRelease?: () => void) {
  const release = () => {
    surface.removeEventListener('mousemove', onMove)
    onRelease?.()
  }
  surface.addEventListener('mousemove', onMove)
  // Capturing, so that no handler on the way can swallow the release and leave the drag running.
  document.addEventListener('mouseup', release, { once: true, capture: true })
}

/** A pointer that stays this near its press, in CSS pixels, has clicked and not dragged. */
export const DRAG_THRESHOLD = 5

export function isOnSameSpot(a: MouseEvent, b: MouseEvent): boolean {
  return Math.max(Math.abs(a.clientX - b.clientX), Math.abs(a.clientY - b.clientY)) < DRAG_THRESHOLD
}

/** Only this button starts a drag: a context menu would swallow the release of the other. */
export function isMainButton(event: MouseEvent): boolean {
  return event.button === 0
}

export function findAnnotationLayer(element: Element): HTMLElement | null {
  return element.closest<HTMLElement>('.annotationLayer')
}

/** How many pixels of the window one of the element's own takes: hosts zoom or scale the page around their viewer. */
export function getHostScale(element: Element): number {
  const ownWidth = element instanceof HTMLElement ? element.offsetWidth : 0
  const scale = ownWidth ? element.getBoundingClientRect().width / ownWidth : 1
  // The own width is a whole number, the other isn't.
  return Math.abs(scale - 1) < 0.01 ? 1 : scale
}

/** An event's own offsets would count from whichever shape happens to lie under the pointer. */
export function getPointInLayer({ clientX, clientY }: MouseEvent, layer: Element): Point {
  const { left, top } = layer.getBoundingClientRect()
  const scale = getHostScale(layer)
  return [(clientX - left) / scale, (clientY - top) / scale]
}
