/*
 * Lets a panel be dragged by pointer and keeps it inside the window. A press records where the
 * panel and pointer started, moves update the shared position, and the style is computed from it.
 * Resizing the window clamps that position again.
 */
import { clamp } from 'lodash-es'
import { computed, onScopeDispose, type Ref, shallowRef } from 'vue'

const CONTROLS = 'button, input, label, a'

/** Lets the user drag a fixed element about the window, by anything but its controls. Until then its style places it. */
export function useFloating(element: Readonly<Ref<HTMLElement | null>>) {
  /** In CSS pixels of the window. */
  const panelPosition = shallowRef<{ x: number; y: number }>()

  // In a window 1000 wide, a panel 300 wide asked to go to 850 stops at 700. A panel larger than
  // the window is held at 0, so its top left corner stays visible.
  function moveTo(x: number, y: number) {
    const { offsetWidth = 0, offsetHeight = 0 } = element.value ?? {}
    panelPosition.value = {
      x: clamp(x, 0, Math.max(0, innerWidth - offsetWidth)),
      y: clamp(y, 0, Math.max(0, innerHeight - offsetHeight)),
    }
  }

  function handleDragStart(press: PointerEvent) {
    const panel = element.value
    if (!panel || press.button !== 0 || (press.target instanceof Element && press.target.closest(CONTROLS))) return
    press.preventDefault()
    const { left, top } = panel.getBoundingClientRect()
    const drag = new AbortController()
    // Measured from the press and not from the last move, so clamping adds up no error: a panel at
    // 100, pressed at 120 and dragged to 150, goes to 130.
    const follow = ({ clientX, clientY }: PointerEvent) =>
      moveTo(left + clientX - press.clientX, top + clientY - press.clientY)
    // Capture keeps the moves coming when the pointer leaves the panel. Losing it, by release or
    // cancellation, ends the drag and removes both listeners.
    panel.setPointerCapture(press.pointerId)
    panel.addEventListener('pointermove', follow, { signal: drag.signal })
    panel.addEventListener('lostpointercapture', () => drag.abort(), { signal: drag.signal })
  }

  const handleWindowResize = () => panelPosition.value && moveTo(panelPosition.value.x, panelPosition.value.y)
  window.addEventListener('resize', handleWindowResize)
  onScopeDispose(() => window.removeEventListener('resize', handleWindowResize))

  const style = computed(() => {
    const position = panelPosition.value
    // Sets top and left, with right and bottom on `auto` so that the element keeps its own size.
    return position && { inset: `${position.y}px auto auto ${position.x}px` }
  })
  return { style, handleDragStart }
}
