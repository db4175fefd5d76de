import { createSvgElement, type Point, setAttributes } from '@viewer/core/viewerUtils'
import { LineAnchor, type LineAnchorOptions } from './LineAnchor'

export { LineAnchor }

// All lengths are CSS pixels, and all points count from the window's top left corner.

const SCROLLBAR_ALLOWANCE = 8
/** How far inside their columns the break points lie when the pages leave no margin. */
const START_INSET = 18
const END_INSET = 8

export interface RelationLineConfig {
  color: string
  width: number
  lineStyle: 'solid' | 'dash'
  zIndex?: number
}

/** A line over the web page from an element of the left column to one of the right, for as long as both are in view. */
export class RelationLine {
  start: LineAnchor | null = null
  end: LineAnchor | null = null
  customPoints: LineAnchor[] = []
  /** The short leg at each end. */
  tail = 8
  color = '#1465d9'
  width = 2
  lineStyle: RelationLineConfig['lineStyle'] = 'solid'
  zIndex = 99
  lineDom: SVGSVGElement | null = null
  readonly #watched = new Set<Element>()

  constructor(
    public container: HTMLElement,
    config?: RelationLineConfig,
  ) {
    if (config) this.updateConfig(config)
  }

  /** Shows at the next `update` or `draw`. */
  updateConfig({ color, width, lineStyle, zIndex }: RelationLineConfig): void {
    this.color = color
    this.width = width
    this.lineStyle = lineStyle
    if (zIndex) this.zIndex = zIndex
  }

  // Anchors

  setStartPoint(options: LineAnchorOptions): void {
    this.start = this.#createEnd(options)
  }

  setEndPoint(options: LineAnchorOptions): void {
    this.end = this.#createEnd(options)
  }

  setCustomPoints(points: readonly LineAnchorOptions[]): void {
    this.customPoints = points.map((options) => new LineAnchor(options))
    for (const { scrollContainer } of points) this.#watch(scrollContainer)
  }

  /** Takes away both ends, unless one is named. The waypoints stay. */
  clearPoint(which?: string): void {
    if (which !== 'end') this.start = null
    if (which !== 'start') this.end = null
  }

  #createEnd(options: LineAnchorOptions): LineAnchor {
    this.#watch(options.scrollContainer ?? options.container?.querySelector('[data-id="viewerContainer"]'))
    return new LineAnchor(options)
  }

  // The path

  get isLeftHigherRight(): boolean {
    return liesAbove(this.start, this.end)
  }

  get isRightHeigherLeft(): boolean {
    return liesAbove(this.end, this.start)
  }

  get isShowLine(): boolean {
    return Boolean(this.start?.isVisible && this.end?.isVisible)
  }

  /** The line's first points, from the element outward. */
  get startPointXY(): Point[] | undefined {
    return this.start ? this.#leave(this.start, 'right', this.isLeftHigherRight) : undefined
  }

  /** The line's last points, from outside to the element. */
  get endPointXY(): Point[] | undefined {
    return this.end ? this.#leave(this.end, 'left', this.isRightHeigherLeft).reverse() : undefined
  }

  get customPointsXY(): [left: Point, right: Point][] {
    return this.customPoints.map(({ box }) => [sideOf(box, 'left'), sideOf(box, 'right')])
  }

  /** Where the line leaves the left page and where it reaches the right one. None where an end has no column. */
  get breakPointXY(): [Point, Point] | undefined {
    const { start, end } = this
    const [from, to] = [this.startPointXY?.at(-1), this.endPointXY?.at(0)]
    if (!start?.container || !end?.container || !from || !to) return undefined
    const { left, right } = this.container.getBoundingClientRect()
    const startInset = findPageMargin(start.el, start.container, SCROLLBAR_ALLOWANCE) ?? START_INSET
    const endInset = findPageMargin(end.el, end.container, -SCROLLBAR_ALLOWANCE) ?? END_INSET
    return [
      [left + start.container.offsetWidth - startInset, from[1]],
      [right - end.container.offsetWidth + endInset, to[1]],
    ]
  }

  /** Empty unless both ends are in view. */
  get points(): Point[] {
    if (!this.isShowLine) return []
    const { startPointXY = [], endPointXY = [], customPointsXY } = this
    const breaks: Point[] = this.breakPointXY ?? []
    return [...startPointXY, ...breaks.slice(0, 1), ...customPointsXY.flat(), ...breaks.slice(1), ...endPointXY]
  }

  #leave({ box, position }: LineAnchor, innerSide: 'left' | 'right', isAboveOther: boolean): Point[] {
    if (position === innerSide) return [sideOf(box, innerSide)]
    const isDownward = position === 'bottom' || (position !== 'top' && isAboveOther)
    const x = box.left + box.width / 2
    const heights = isDownward ? [box.bottom, box.bottom + this.tail] : [box.top, box.top - this.tail]
    return heights.map((y) => [x, y])
  }

  // The drawing

  draw(): void {
    if (!this.isShowLine) return
    this.clean()
    this.lineDom = createSvgElement('svg', 'collection-line')
    setAttributes(this.lineDom, { width: '100%', height: '100%', 'data-name': 'line' })
    this.lineDom.append(createSvgElement('polyline', 'path'))
    this.update()
    document.body.append(this.lineDom)
  }

  update(): void {
    const { lineDom, points } = this
    const path = lineDom?.firstElementChild
    if (!lineDom || !path || !points.length) return
    lineDom.style.zIndex = String(this.zIndex)
    setAttributes(path, {
      points: points.join(' '),
      stroke: this.color,
      'stroke-width': this.width,
      fill: 'transparent',
    })
    if (this.lineStyle === 'dash') path.setAttribute('stroke-dasharray', '5,5')
    else path.removeAttribute('stroke-dasharray')
  }

  clean(): void {
    this.lineDom?.remove()
    this.lineDom = null
  }

  removeScrollEventlistener(): void {
    for (const element of this.#watched) element.removeEventListener('scroll', this.#follow)
    this.#watched.clear()
  }

  #watch(element?: Element | null): void {
    if (!element) return
    element.addEventListener('scroll', this.#follow)
    this.#watched.add(element)
  }

  readonly #follow = (): void => {
    if (!this.isShowLine) this.clean()
    else if (this.lineDom) this.update()
    else this.draw()
  }
}

function liesAbove(upper: LineAnchor | null, lower: LineAnchor | null): boolean {
  return Boolean(upper && lower && upper.box.bottom < lower.box.top)
}

function sideOf(box: DOMRect, side: 'left' | 'right'): Point {
  return [box[side], box.top + box.height / 2]
}

/** The room beside the page that holds an element. Nothing without a page, or when it fills its column. */
function findPageMargin(element: Element, column: HTMLElement, scrollbar: number): number | undefined {
  const page = element.closest('.page > *')
  const spare = page ? column.offsetWidth - page.getBoundingClientRect().width : 0
  return spare > 0 ? (spare + scrollbar) / 2 : undefined
}
