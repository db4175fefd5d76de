import { getHostScale } from '@viewer/annotations/trackDrag'
import { throttle } from 'lodash-es'
import type { DrawingSession } from './DrawingSession'

/** One frame, in milliseconds. */
const INTERVAL = 16.6
// In CSS pixels
const MAX_STEP = 18
/** This near an edge of the view, each move towards it scrolls one step. */
const SCROLL_ZONE = 80
/** This near, the view also scrolls while the pointer rests. */
const REPEAT_ZONE = 20
/** A pointer that moves no further up or down than this is at rest. */
const TREMOR = 1

/** Scrolls the view while a drag runs near its top or bottom edge. */
export class AutoScroller {
  readonly #schedule = throttle((step: () => void) => step(), INTERVAL, { leading: false })
  /** The direction in which the view scrolls under a resting pointer; 0 when it does not. */
  #repeating = 0

  constructor(private readonly view: HTMLElement) {}

  follow({ state }: DrawingSession, clientY: number): void {
    this.#schedule(() => {
      state.prevMousePos ??= clientY
      const delta = clientY - state.prevMousePos
      const fromTop = (clientY - this.view.getBoundingClientRect().top) / getHostScale(this.view)
      if (Math.abs(delta) <= TREMOR) {
        if (this.#repeating) this.#scroll(this.#repeating)
        return
      }
      state.prevMousePos = clientY
      const fromEdge = delta > 0 ? this.view.clientHeight - fromTop : fromTop
      const direction = fromTop > 0 && fromEdge <= SCROLL_ZONE ? Math.sign(delta) : 0
      this.#repeating = fromEdge < REPEAT_ZONE ? direction : 0
      if (direction) this.#scroll(direction)
    })
  }

  stop(): void {
    this.#schedule.cancel()
    this.#repeating = 0
  }

  #scroll(direction: number): void {
    const before = this.view.scrollTop
    this.view.scrollTop += direction * MAX_STEP
    if (this.#repeating && this.view.scrollTop !== before) this.#schedule(() => this.#scroll(direction))
  }
}
