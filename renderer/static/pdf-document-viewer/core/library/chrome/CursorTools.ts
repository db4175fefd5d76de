/*
 * Keeps the active cursor tool and, while it is the hand, turns pointer drags into scrolling of
 * the container. Tool changes arrive over the event bus or by a direct call, and are announced
 * there once they have taken effect. Presentation mode suspends dragging but leaves the chosen
 * tool as it is.
 */
import type { ChromeContext } from './ChromeContext'
import { CursorTool, isChosenMode, PresentationModeState } from './viewModes'

/** Switches between selecting and the hand, which scrolls the pages by dragging them. */
export class CursorTools {
  readonly #container: HTMLElement
  readonly #context: ChromeContext
  #activeTool: number = CursorTool.SELECT
  #presenting = false

  constructor(container: HTMLElement, toolOnLoad: number, context: ChromeContext) {
    this.#container = container
    this.#context = context
    const { eventBus, signal } = context
    container.addEventListener('pointerdown', this.#startDrag, { signal, capture: true })
    eventBus._on('switchcursortool', ({ tool }) => this.switchTool(tool), { signal })
    eventBus._on('presentationmodechanged', this.#onPresentationMode, { signal })
    // Deferred, so that the menu that shows the tool exists by then.
    queueMicrotask(() => this.switchTool(toolOnLoad))
  }

  get activeTool() {
    return this.#activeTool
  }

  /**
   * A tool that is unknown or already active changes nothing and sends no event, so loading with
   * the select tool is silent.
   */
  switchTool(tool: number) {
    if (!isChosenMode(CursorTool, tool) || tool === this.#activeTool) return
    this.#activeTool = tool
    this.#container.classList.toggle('handTool', tool === CursorTool.HAND)
    this.#context.eventBus.dispatch('cursortoolchanged', { source: this, tool })
  }

  readonly #onPresentationMode = ({ state }: { state: number }) => {
    this.#presenting = state !== PresentationModeState.NORMAL
  }

  readonly #startDrag = (press: PointerEvent) => {
    const container = this.#container
    if (this.#activeTool !== CursorTool.HAND || this.#presenting) return
    // A finger scrolls by itself, and a press on the container proper is one on its scroll bar.
    if (press.button !== 0 || press.pointerType === 'touch' || press.target === container) return
    if (press.target instanceof Element && press.target.closest('a[href], button, input, select, textarea')) return
    press.preventDefault()
    press.stopPropagation()
    container.focus({ preventScroll: true })
    // With the capture, moves keep arriving when the pointer leaves the container.
    container.setPointerCapture(press.pointerId)

    const { scrollLeft, scrollTop } = container
    const drag = new AbortController()
    // Offsets count from the press, not from the last move: pressed at x 50 with scrollLeft 100, a
    // move to x 30 scrolls to 120.
    const follow = (move: PointerEvent) =>
      container.scrollTo(scrollLeft + press.clientX - move.clientX, scrollTop + press.clientY - move.clientY)
    container.addEventListener('pointermove', follow, { signal: drag.signal })
    // Releasing or cancelling the pointer ends the capture, and this one abort then removes both
    // listeners of the drag.
    container.addEventListener('lostpointercapture', () => drag.abort(), { signal: drag.signal })
  }
}
