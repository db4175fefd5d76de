export interface LineAnchorOptions {
  el: Element
  /** The column in which `el` is scrolled. */
  container?: HTMLElement | null
  /** The side at which the line meets `el`. "right" is for a start, "left" for an end. Without one it is chosen. */
  position?: 'top' | 'bottom' | 'right' | 'left' | 'left-right' | ''
  scrollContainer?: Element | null
}

/** An end or a waypoint of the relation line. */
export class LineAnchor {
  readonly el: Element
  readonly container: HTMLElement | null
  readonly position: NonNullable<LineAnchorOptions['position']>

  constructor({ el, container = null, position = '' }: LineAnchorOptions) {
    this.el = el
    this.container = container
    this.position = position
  }

  /** The box of the mark as it is shown on the screen. */
  get box(): DOMRect {
    return this.el.getBoundingClientRect()
  }

  /** A mark leaves the web page when it is removed, and when its page has been out of sight for long. */
  get isVisible(): boolean {
    if (!this.el.isConnected) return false
    if (!this.container) return true
    const { box } = this
    const column = this.container.getBoundingClientRect()
    return box.left >= column.left && box.top <= column.bottom && box.bottom >= column.top
  }
}
