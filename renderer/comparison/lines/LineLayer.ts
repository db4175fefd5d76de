import type { Side } from '@/store/formatDiff'
import type { LinePoint } from './bentLinePoints'

const SVG = 'http://www.w3.org/2000/svg'

function createSvgElement<Name extends keyof SVGElementTagNameMap>(name: Name, attributes: Record<string, string>) {
  const element = document.createElementNS(SVG, name)
  for (const [key, value] of Object.entries(attributes)) element.setAttribute(key, value)
  return element
}

function lineAttributes(points: readonly LinePoint[], color: string) {
  return { points: points.map((point) => point.join(' ')).join(','), style: `stroke:${color}` }
}

/** A transparent sheet over the whole window, for lines in window pixels. The pointer goes through it. */
export class LineLayer {
  readonly element = createSvgElement('svg', {
    class: 'diff-line-container',
    style: 'position:fixed;z-index:10;top:0;left:0;width:100%;height:100%;pointer-events:none',
  })
  readonly #lines = createSvgElement('g', { style: 'fill:transparent;stroke-width:1' })

  constructor(parent: Element) {
    this.element.append(this.#lines)
    parent.append(this.element)
  }

  /** Draws the one line that a side has, unless it is there already. */
  drawSide(side: Side, points: readonly LinePoint[], color: string): void {
    const wanted = lineAttributes(points, color)
    const present = this.#lineOf(side)
    if (present?.getAttribute('points') === wanted.points && present.getAttribute('style') === wanted.style) return
    present?.remove()
    this.#lines.append(createSvgElement('polyline', { ...wanted, 'data-side': side }))
  }

  /** Draws a line in place of all others. */
  drawDirect(points: readonly LinePoint[], color: string): void {
    this.#lines.replaceChildren(createSvgElement('polyline', { ...lineAttributes(points, color), class: 'path' }))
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
