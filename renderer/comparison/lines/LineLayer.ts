/*
 * Keeps one SVG sheet over the window and draws connecting lines into a group on it. A line is
 * either tied to a side, and then found again by its `data-side`, or direct, and then the only one
 * left after drawing. The constructor attaches the sheet to its parent and `dispose` takes it off
 * again.
 */
import type { Side } from '@/session/protocol/DiffRecord'
import { setAttributeWithObject } from '../setAttributeWithObject'
import type { LinePoint } from './bentLinePoints'

const OVER_THE_WINDOW = {
  position: 'fixed',
  'z-index': 10,
  top: 0,
  left: 0,
  width: '100%',
  height: '100%',
  'pointer-events': 'none',
}

function createSvgElement<Name extends keyof SVGElementTagNameMap>(name: Name, style: Record<string, string | number>) {
  // SVG elements need their namespace; `createElement` would make HTML elements that draw nothing.
  const element = document.createElementNS('http://www.w3.org/2000/svg', name)
  setAttributeWithObject(element, 'style', style)
  return element
}

function createLine(points: readonly LinePoint[], stroke: string): SVGPolylineElement {
  const line = createSvgElement('polyline', { stroke })
  // Points [0, 0] and [5, 5] become "0 0,5 5".
  line.setAttribute('points', points.map((point) => point.join(' ')).join(','))
  return line
}

/** A transparent sheet over the whole window, for lines in window pixels. The pointer goes through it. */
export class LineLayer {
  readonly element = createSvgElement('svg', OVER_THE_WINDOW)
  readonly #lines = createSvgElement('g', { fill: 'transparent', 'stroke-width': 1 })

  constructor(parent: Element) {
    this.element.classList.add('diff-line-container')
    this.element.append(this.#lines)
    parent.append(this.element)
  }

  /** Draws the one line that a side has, unless it is there already. */
  drawSide(side: Side, points: readonly LinePoint[], color: string): void {
    const line = createLine(points, color)
    // Set before the comparison, which covers attributes too; without it no line would equal the
    // one already there.
    line.dataset.side = side
    if (line.isEqualNode(this.#lineOf(side))) return
    this.clearSide(side)
    this.#lines.append(line)
  }

  /** Draws a line in place of all others. */
  drawDirect(points: readonly LinePoint[], color: string): void {
    const line = createLine(points, color)
    // It has no `data-side`, so `clearSide` does not find it; `clear` or the next direct line
    // removes it.
    line.classList.add('path')
    this.#lines.replaceChildren(line)
  }

  clearSide(side: Side): void {
    this.#lineOf(side)?.remove()
  }

  clear(): void {
    this.#lines.replaceChildren()
  }

  dispose(): void {
    this.element.remove()
  }

  #lineOf(side: Side): Element | null {
    return this.#lines.querySelector(`[data-side="${side}"]`)
  }
}
