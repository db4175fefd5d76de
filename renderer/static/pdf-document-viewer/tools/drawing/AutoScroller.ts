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

/** Scrolls the view while a drag runs near its top or bottom edge. */
export class AutoScroller {
  readonly #schedule = throttle((step: () => void) => step(), INTERVAL, { leading: false })

  constructor(private readonly view: HTMLElement) {}

  follow({ state }: DrawingSession, clientY: number): void {
    this.#schedule(() => {
      state.prevMousePos ??= clientY
      const delta = clientY - state.prevMousePos
      const fromTop = clientY - this.view.getBoundingClientRect().top
      if (fromTop <= 0 || Math.abs(delta) <= 1) return
      state.prevMousePos = clientY
      const fromEdge = delta > 0 ? this.view.clientHeight - fromTop : fromTop
      if (fromEdge <= SCROLL_ZONE) this.#scroll(Math.sign(delta), fromEdge < REPEAT_ZONE)
    })
  }

  stop(): void {
    this.#schedule.cancel()
  }

  #scroll(direction: number, repeat: boolean): void {
    const before = this.view.scrollTop
    this.view.scrollTop += direction * MAX_STEP
    if (repeat && this.view.scrollTop !== before) this.#schedule(() => this.#scroll(direction, repeat))
  }
}
