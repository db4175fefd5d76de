/*
 * Turns a table record into an editable SVG grid and back. #buildGrid scales and turns the stored
 * lines and merged cells into new TableLineContainer and TableCell objects, and toData goes the
 * opposite way, so lines are handled in CSS pixels of the page as shown. Drawing sets the outline
 * first, derives the row and column counts from its size and then redraws; resizing redraws with
 * the counts unchanged. Deleting and inserting are modes that exclude each other, and updating,
 * merging and splitting end both first.
 */
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { createSvgElement, type Point, ViewerEventName } from '@viewer/core/viewerUtils'
import {
  AnnotationWidget,
  type OutlineType,
  type WidgetConfig,
  type WidgetData,
  type WidgetParameters,
} from '../AnnotationWidget'
import { disableDrawingOn } from '../setDataAttributes'
import { getPointInLayer, trackDrag } from '../trackDrag'
import { TableCell } from './TableCell'
import { TableLineContainer } from './TableLineContainer'
import type { LineDirection, TableReport } from './tableEvents'
import { type TableGrid, turnGrid } from './tableGrid'
import './table.css'

/** The least width of a column and height of a row that can still be told apart, in CSS pixels. */
const MIN_BAND_SIZE = 8

/** A rectangle divided into cells. Its lines and cells are those of the page as shown; records hold them unrotated. */
export class TableWidget extends AnnotationWidget {
  /** How far a dragged or inserted line keeps from its neighbours and the edge, in CSS pixels. */
  readonly MIN_LINE_SPACE = 5
  /** The least size of a cell in the grid that the drawing gesture lays out, in CSS pixels. */
  readonly cellMinWidth = 40
  readonly cellMinHeight = 20
  readonly lineWrapper = createSvgElement('g', 'table-line-wrapper')
  deleting = false
  inserting = false
  /**
   * Empty containers to start with; #buildGrid puts new ones in their place whenever a record is
   * loaded, so don't hold on to one across an update.
   */
  hLines = new TableLineContainer('H', this)
  vLines = new TableLineContainer('V', this)
  tableCell: TableCell = new TableCell(this)
  #colCount = 0
  #rowCount = 0

  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config)
    // Has to be in the SVG before initializeByData: #buildGrid swaps the wrapper with replaceWith,
    // which does nothing to a node without a parent.
    this.svg.append(this.tableCell.wrapper)
    this.initializeByData(this.data)
    // The arrow function looks up tableCell at each press, so it still reaches the current object
    // after #buildGrid has replaced it.
    this.dom.addEventListener('mousedown', (event) => this.tableCell.mousedown(event))
    this.resizeAbility = this.createResizeAbility({
      onDimensionsUpdated: (outline) => this.handleOutlineUpdate(outline),
    })
  }

  get container(): HTMLElement {
    return this.dom
  }

  get content(): SVGElement | null {
    return this.contentEl
  }

  override get defaultClasses(): string[] {
    return ['widget', 'table-widget']
  }

  override createContent(data: AnnotationData): DocumentFragment {
    const content = super.createContent(data)
    content.append(this.lineWrapper)
    return content
  }

  override addAttributes(el: HTMLElement, data: AnnotationData): void {
    super.addAttributes(el, data)
    disableDrawingOn(el)
    el.style.setProperty('--table-line-stroke-width', String(this.MIN_LINE_SPACE))
  }

  /**
   * Without a handler in the config the report is dropped.
   */
  handleEvents(...report: TableReport): void {
    this.config.handleEvents?.(...report)
  }

  // Between record and grid

  override initializeByData(data: AnnotationData): void {
    super.initializeByData(data)
    this.#buildGrid(data)
  }

  /**
   * The modes end while the old line containers are still in place, since #buildGrid is about to
   * replace them.
   */
  override updateByData(data: WidgetData): void {
    this.#endModes()
    super.updateByData(data)
    this.#buildGrid(data)
  }

  /**
   * Undoes #buildGrid: sizes and lines are divided by the scale, and the grid is turned by the
   * negative rotation. The grid is spread last, so its lines and cells win over fields of the same
   * name from the base class.
   */
  override toData(): WidgetData & TableGrid {
    const { scale, rotation } = this.outlineViewportInfo
    const grid = turnGrid(
      { width: this.width / scale, height: this.height / scale, rotation: -rotation },
      {
        hLines: this.hLines.toJSON(scale),
        vLines: this.vLines.toJSON(scale),
        spanCellData: this.tableCell.getSpanCellData(),
      },
    )
    return { ...super.toData(), ...grid }
  }

  /**
   * Scales first and turns afterwards, so the size given to turnGrid is that of the unrotated
   * table in pixels. At scale 2 a line stored at 50 lies at 100. A record without lines or merged
   * cells gives a single cell.
   */
  #buildGrid({ rect: [x1, y1, x2, y2], hLines = [], vLines = [], spanCellData = [] }: WidgetData): void {
    const { scale, rotation } = this.outlineViewportInfo
    const toPixels = (points: number) => points * scale
    const shown = turnGrid(
      { width: toPixels(Math.abs(x2 - x1)), height: toPixels(Math.abs(y2 - y1)), rotation },
      { hLines: hLines.map(toPixels), vLines: vLines.map(toPixels), spanCellData },
    )
    this.hLines = new TableLineContainer('H', this, shown.hLines)
    this.vLines = new TableLineContainer('V', this, shown.vLines)
    // Set directly, not through the setters, which would call setLine although the containers
    // already hold their lines.
    this.#rowCount = shown.hLines.length + 1
    this.#colCount = shown.vLines.length + 1
    this.lineWrapper.replaceChildren(this.hLines.wrapper, this.vLines.wrapper)
    const cells = new TableCell(this, shown.spanCellData)
    this.tableCell.wrapper.replaceWith(cells.wrapper)
    this.tableCell = cells
    this.#finishLines()
  }

  // Geometry, in CSS pixels from the table's top left corner

  get startPoint(): Point {
    return [this.outline[0], this.outline[1]]
  }

  /** The columns as drawn or loaded. Inserting or deleting a line does not change it. */
  get colCount(): number {
    return this.#colCount
  }

  /**
   * Passes on only the difference in lines, one fewer than the columns: going from 3 columns with
   * 2 lines to 5 calls setLine(2), going back calls setLine(-2).
   */
  set colCount(count: number) {
    if (count !== this.#colCount) this.vLines.setLine(count - 1 - this.vLines.lineCount)
    this.#colCount = count
  }

  get rowCount(): number {
    return this.#rowCount
  }

  set rowCount(count: number) {
    if (count !== this.#rowCount) this.hLines.setLine(count - 1 - this.hLines.lineCount)
    this.#rowCount = count
  }

  /**
   * Three columns need at least 3 * 8 = 24 pixels.
   */
  get minWidth(): number {
    return this.colCount * MIN_BAND_SIZE
  }

  get minHeight(): number {
    return this.rowCount * MIN_BAND_SIZE
  }

  /**
   * Horizontal lines separate rows, so `y` is looked up among them and `x` among the vertical
   * ones.
   */
  getCellPoint(x: number, y: number): { rowNum: number; colNum: number } {
    return { rowNum: this.hLines.findBand(y), colNum: this.vLines.findBand(x) }
  }

  getRowHeight(row: number): number {
    const [top, bottom] = this.hLines.getBandEdges(row)
    return bottom - top
  }

  getColWidth(col: number): number {
    const [left, right] = this.vLines.getBandEdges(col)
    return right - left
  }

  // Drawing and resizing

  override drawing(x: number, y: number, x0: number, y0: number): void {
    this.setOutline([x0, y0, x, y])
    // A width of 130 gives floor(130 / 40) = 3 columns. Below 40 the result is 0, which becomes 1,
    // so there is at least one column.
    this.colCount = Math.floor(this.width / this.cellMinWidth) || 1
    this.rowCount = Math.floor(this.height / this.cellMinHeight) || 1
    this.redraw()
  }

  override handleDrawEnd(): void {
    this.#finishLines()
    super.handleDrawEnd()
  }

  /**
   * A drawn table needs at least one inner line: 39 by 39 pixels gives one row and one column and
   * is refused, while a height of 40 gives two rows and passes.
   */
  override validate(): boolean {
    return this.rowCount > 1 || this.colCount > 1
  }

  handleOutlineUpdate(outline: OutlineType): void {
    this.setOutline(outline)
    this.redraw()
  }

  /** Fits the grid to a new size. */
  redraw(): void {
    this.hLines.drawLines()
    this.vLines.drawLines()
    this.tableCell.updateCell()
    this.#finishLines()
  }

  #finishLines(): void {
    this.hLines.finishDrawing()
    this.vLines.finishDrawing()
  }

  // Editing

  get removing(): boolean {
    return this.deleting
  }

  /** Drags the line whose grabbed `path` is under the pressed pointer, until the release. */
  readyMoveLine(path: Element, dir: LineDirection): void {
    const container = dir === 'V' ? this.vLines : this.hLines
    const line = container.lines.find(({ frontLine }) => frontLine === path)
    // The path is matched by identity; one that belongs to no line of this direction starts no
    // drag.
    if (!line) return
    line.moveStart()
    trackDrag(
      document,
      (event) => line.move(...getPointInLayer(event, this.dom)),
      () => {
        line.moveEnd()
        container.finishDrawing()
        this.tableCell.updateCell()
        this.handleEvents(ViewerEventName.ANNOT_TABLE_LINE_CHANGED, { dir, action: 'MOVE' })
      },
    )
  }

  spanCell(): void {
    this.#endModes()
    this.tableCell.spanCell()
  }

  splitCell(): void {
    this.#endModes()
    this.tableCell.splitCell()
  }

  insertLine(dir: LineDirection): void {
    this.#endModes()
    const container = dir === 'H' ? this.hLines : this.vLines
    container.insertLine()
    // Set last, because #endModes above has just cleared it.
    this.inserting = true
  }

  /**
   * Cancels in both directions, so the caller needn't know which one was started. It also runs
   * when nothing is being inserted.
   */
  cancelInsertLine(): void {
    this.hLines.cancelInsertLine()
    this.vLines.cancelInsertLine()
    this.inserting = false
  }

  /**
   * Only switches the mode on; it lasts until cancelDeleteLine runs, directly or through
   * #endModes.
   */
  deleteLine(): void {
    this.cancelInsertLine()
    this.hLines.bindEvents()
    this.vLines.bindEvents()
    this.addClass('delete-line')
    this.deleting = true
  }

  cancelDeleteLine(): void {
    this.hLines.unbindEvents()
    this.vLines.unbindEvents()
    this.removeClass('delete-line')
    this.deleting = false
  }

  #endModes(): void {
    this.cancelDeleteLine()
    this.cancelInsertLine()
  }
}
