import { setHidden } from './elementStates'

interface OpenOverlay {
  container: HTMLElement
  cancel(): void
  focusedBefore: Element | null
  listeners: AbortController
}

/** Shows one dialog at a time over one viewer. The rest of the page, a second viewer included, stays usable. */
export class OverlayManager {
  #open: OpenOverlay | null = null

  get active() {
    return this.#open?.container ?? null
  }

  /** `cancel` runs on Escape and when another dialog takes this one's place; it is expected to `close`. */
  open(container: HTMLElement, cancel: () => void) {
    if (this.active === container) return
    this.#open?.cancel()
    const listeners = new AbortController()
    this.#open = { container, cancel, focusedBefore: document.activeElement, listeners }
    container.addEventListener('keydown', this.#onKeyDown, { signal: listeners.signal })
    // A click on the dialog's text must not take the focus, and Escape with it, out of the dialog.
    container.tabIndex = -1
    show(container, true)
    controlsOf(container)[0]?.focus()
  }

  close(container: HTMLElement) {
    if (this.#open?.container !== container) return
    const { focusedBefore, listeners } = this.#open
    const hadFocus = container.contains(document.activeElement)
    this.#open = null
    listeners.abort()
    show(container, false)
    if (hadFocus && focusedBefore instanceof HTMLElement) focusedBefore.focus()
  }

  /** Ends the open dialog as Escape does. */
  cancel() {
    this.#open?.cancel()
  }

  readonly #onKeyDown = (event: KeyboardEvent) => {
    if (!this.#open || event.isComposing) return
    event.stopPropagation()
    if (event.key === 'Escape') this.cancel()
    else if (event.key === 'Tab') keepFocusInside(this.#open.container, event)
  }
}

function show(container: HTMLElement, shown: boolean) {
  setHidden(container, !shown)
  if (container.parentElement) setHidden(container.parentElement, !shown)
}

function controlsOf(container: HTMLElement) {
  return [...container.querySelectorAll<HTMLElement>('input, button')]
}

function keepFocusInside(container: HTMLElement, event: KeyboardEvent) {
  const controls = controlsOf(container)
  const [edge, otherEdge] = event.shiftKey ? [controls[0], controls.at(-1)] : [controls.at(-1), controls[0]]
  if (event.target !== edge) return
  event.preventDefault()
  otherEdge?.focus()
}
