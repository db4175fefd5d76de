import { createSvgElement, ViewerEventName } from '@viewer/core/viewerUtils'
import { getPointInLayer, isMainButton } from '../trackDrag'
import { linePath } from './linePath'
import { TableLine } from './TableLine'
import type { TableWidget } from './TableWidget'
import type { LineDirection, TableLineChange } from './tableEvents'

/**
 * The inner lines of one direction, in order of position, and the modes in which the user inserts and deletes them.
 * They divide the table into bands: rows or columns. Band `n` lies between the lines `n - 1` and `n`.
 */
export class TableLineContainer {
  readonly wrapper: SVGGElement
  readonly lines: TableLine[] = []
  readonly #tempLine = createSvgElement('path', 'temp-line')
  /** Where a release would insert a line; null until the pointer has moved since the last insertion. */
  #insertion: { pos: number; index: number } | null = null
  /** The `extent` that the lines were last fitted to. */
  #finishedExtent = 0

  constructor(
    readonly dir: LineDirection,
    readonly table: TableWidget,
    positions: readonly number[] = [],
  ) {
    this.wrapper = createSvgElement('g', 'table-line-container', dir === 'H' ? 'horizontal-lines' : 'vertical-lines')
    for (const pos of positions) this.#createLine(pos, this.lineCount)
  }

  /** The length of a line. */
  get long(): number {
    return this.dir === 'H' ? this.table.width : this.table.height
  }

  /** The size of the table across the lines. */
  get extent(): number {
    return this.dir === 'H' ? this.table.height : this.table.width
  }

  get lineCount(): number {
    return this.lines.length
  }

  /** The band at a position. One exactly on a line belongs to the band after it. */
  findBand(pos: number): number {
    const index = this.lines.findIndex((line) => line.pos > pos)
    return index < 0 ? this.lineCount : index
  }

  /** Where the band `first` begins and the band `last` ends. */
  getBandEdges(first: number, last = first): [start: number, end: number] {
    return [this.lines[first - 1]?.pos ?? 0, this.lines[last]?.pos ?? this.extent]
  }

  /** Appends `change` lines that have no place yet or, for a negative number, removes that many from the end. */
  setLine(change: number): void {
    for (let added = 0; added < change; added++) this.#createLine(0, this.lineCount)
    if (change < 0) for (const line of this.lines.splice(change)) line.destroy()
  }

  drawLines(): void {
    const { extent, lines } = this
    // A handle dragged across the opposite edge passes a size of nothing, from which no line would find its way back.
    if (!extent) return
    const per = extent / (this.dir === 'H' ? this.table.rowCount : this.table.colCount)
    // A line's first drawing leaves it where it is, which must not be outside the table.
    if (lines.some((line) => !line.per && line.pos >= extent)) {
      for (const line of lines) line.pos *= extent / this.#finishedExtent
    }
    for (const [index, line] of lines.entries()) line.draw(per, this.long, index + 1)
  }

  finishDrawing(): void {
    this.#finishedExtent = this.extent
    for (const [index, line] of this.lines.entries()) line.finishDrawing(this.lines[index - 1], this.lines[index + 1])
  }

  insertLine(): void {
    this.wrapper.append(this.#tempLine)
    this.table.container.addEventListener('mousemove', this.#onInsertMove)
    this.table.container.addEventListener('mouseup', this.#onInsertUp)
  }

  cancelInsertLine(): void {
    this.table.container.removeEventListener('mousemove', this.#onInsertMove)
    this.table.container.removeEventListener('mouseup', this.#onInsertUp)
    this.#tempLine.remove()
    this.#tempLine.removeAttribute('d')
    this.#insertion = null
  }

  /** From now on a click on a line deletes it. */
  bindEvents(): void {
    this.wrapper.addEventListener('click', this.#onDeleteClick)
  }

  unbindEvents(): void {
    this.wrapper.removeEventListener('click', this.#onDeleteClick)
  }

  toJSON(scale: number): number[] {
    return this.lines.map(({ pos }) => pos / scale)
  }

  readonly #onInsertMove = (event: MouseEvent): void => {
    const [x, y] = getPointInLayer(event, this.table.container)
    const wanted = this.dir === 'H' ? y : x
    const index = this.findBand(wanted)
    const [start, end] = this.getBandEdges(index)
    const low = start + this.table.MIN_LINE_SPACE
    const pos = wanted < low ? low : Math.min(wanted, end - this.table.MIN_LINE_SPACE)
    // In a band narrower than the least distance the line would land beyond its neighbour.
    this.#insertion = pos > start && pos < end ? { pos, index } : null
    this.#tempLine.setAttribute('d', this.#insertion ? linePath(this.dir, pos, this.long) : '')
  }

  readonly #onInsertUp = (event: MouseEvent): void => {
    if (!this.#insertion || !isMainButton(event)) return
    this.#addLineAt(this.#insertion.pos, this.#insertion.index)
    this.#insertion = null
  }

  readonly #onDeleteClick = ({ target }: MouseEvent): void => {
    const group = target instanceof Element ? target.closest('g.line-wrapper') : null
    if (group) this.#removeLine(group)
  }

  #createLine(pos: number, index: number): TableLine {
    const line = new TableLine(pos, this, this.table)
    this.wrapper.insertBefore(line.wrapper, this.lines[index]?.wrapper ?? null)
    this.lines.splice(index, 0, line)
    return line
  }

  #addLineAt(pos: number, index: number): void {
    if (this.table.isFrozen) return
    // In the next resize it must move in step with the others, or it could pass one of them.
    const per = this.lines[0]?.per ?? 0
    this.#createLine(pos, index).per = per
    this.table.tableCell.updateSpanCellDataAfterAddLine(index, this.dir)
    this.#finishChange('ADD')
  }

  #removeLine(group: Element): void {
    const index = this.lines.findIndex(({ wrapper }) => wrapper === group)
    if (this.table.isFrozen || index < 0) return
    this.lines.splice(index, 1)[0].destroy()
    this.table.tableCell.updateSpanCellDataAfterRemoveLine(index, this.dir)
    this.#finishChange('DELETE')
  }

  #finishChange(action: TableLineChange['action']): void {
    this.table.tableCell.clean()
    this.table.tableCell.updateCell()
    this.finishDrawing()
    this.table.handleEvents(ViewerEventName.ANNOT_TABLE_LINE_CHANGED, { dir: this.dir, action })
  }
}
