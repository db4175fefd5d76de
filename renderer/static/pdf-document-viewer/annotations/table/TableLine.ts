import { createSvgElement } from '@viewer/core/viewerUtils'
import { type LineGap, linePath } from './linePath'
import type { TableLineContainer } from './TableLineContainer'
import type { TableWidget } from './TableWidget'
import type { LineDirection } from './tableEvents'

/** One inner line of a table. Positions are CSS pixels from the top or the left edge of the table as shown. */
export class TableLine {
  readonly wrapper = createSvgElement('g', 'line-wrapper')
  /** What one sees. It follows the pointer during a drag. */
  readonly backLine = createSvgElement('path', 'table-line', 'back-line')
  /** What the pointer grabs. It stays at the old place until the drag ends. */
  readonly frontLine = createSvgElement('path', 'table-line', 'front-line')
  readonly MIN_LINE_SPACE: number
  /** The range within which the line can be dragged. */
  minPos = 0
  maxPos = 0
  /** The even spacing of the last `draw`; 0 before the first. */
  per = 0
  cutData: LineGap[] = []
  #posBeforeDrag = 0

  constructor(
    public pos: number,
    readonly lineContainer: TableLineContainer,
    readonly table: TableWidget,
  ) {
    this.MIN_LINE_SPACE = table.MIN_LINE_SPACE
    this.wrapper.dataset.lineDir = this.dir
    this.wrapper.append(this.backLine, this.frontLine)
    this.cut([])
  }

  get dir(): LineDirection {
    return this.lineContainer.dir
  }

  get long(): number {
    return this.lineContainer.long
  }

  /** Moves with the change of the spacing `per`. A line that has no place yet takes the even one, `index` from 1. */
  draw(per: number, total: number, index: number): void {
    const stretch = this.per ? per / this.per : 1
    this.pos = this.pos * stretch || per * index
    this.per = per
    this.backLine.setAttribute('d', linePath(this.dir, this.pos, total))
  }

  finishDrawing(prev?: TableLine, next?: TableLine): void {
    this.#alignFront()
    this.minPos = (prev?.pos ?? 0) + this.MIN_LINE_SPACE
    this.maxPos = (next?.pos ?? this.lineContainer.extent) - this.MIN_LINE_SPACE
  }

  moveStart(): void {
    this.#posBeforeDrag = this.pos
    this.wrapper.classList.add('moving')
  }

  move(x: number, y: number): void {
    this.pos = this.dir === 'H' ? y : x
    if (this.pos < this.minPos || this.pos > this.maxPos) return
    this.backLine.setAttribute('d', linePath(this.dir, this.pos, this.long))
  }

  moveEnd(): void {
    const { minPos, maxPos, MIN_LINE_SPACE } = this
    const clamped = this.pos > maxPos ? maxPos : Math.max(this.pos, minPos)
    // At a small zoom the neighbours can be so close that keeping clear of one means passing the other.
    const keepsOrder = clamped > minPos - MIN_LINE_SPACE && clamped < maxPos + MIN_LINE_SPACE
    this.pos = keepsOrder ? clamped : this.#posBeforeDrag
    this.wrapper.classList.remove('moving')
    this.cut([])
  }

  /** Closes the gaps that lie wholly within the range. */
  revertCut([start, end]: Readonly<LineGap>): void {
    this.cut(this.cutData.filter(([from, to]) => from < start || to > end))
  }

  cut(gaps: LineGap[]): void {
    this.cutData = gaps
    this.backLine.setAttribute('d', linePath(this.dir, this.pos, this.long, gaps))
    this.#alignFront()
  }

  destroy(): void {
    this.wrapper.remove()
  }

  #alignFront(): void {
    this.frontLine.setAttribute('d', this.backLine.getAttribute('d') ?? '')
  }
}
