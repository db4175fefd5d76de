import { createSvgElement, type GridCell, setAttributes, ViewerEventName } from '@viewer/core/viewerUtils'
import { getPointInLayer, isMainButton, trackDrag } from '../trackDrag'
import {
  boxAround,
  type CellBox,
  type CellGroup,
  countCells,
  fromCellKey,
  groupsAfterAddedLine,
  groupsAfterRemovedLine,
  growOverGroups,
  listCells,
  sortCells,
  toCellKey,
} from './cellGroups'
import type { LineGap } from './linePath'
import type { TableLine } from './TableLine'
import type { TableWidget } from './TableWidget'
import type { LineDirection } from './tableEvents'

/** The selected and the merged cells of a table, counted in the grid as it is shown. */
export class TableCell {
  readonly wrapper = createSvgElement('g', 'cell-wrapper')
  /** The rectangle over the selection. */
  readonly cellDom = createSvgElement('rect', 'table-cell')
  /** The merged cells, oldest first; each holds the keys of its cells in the order of reading. */
  readonly spanCellData = new Set<Set<string>>()
  #selectedCells = new Set<string>()
  /** The cells in which the drag began and in which the pointer was last. */
  #anchorCell: GridCell = [0, 0]
  #lastCell: GridCell = [0, 0]

  constructor(
    readonly table: TableWidget,
    spanCellData: readonly CellGroup[] = [],
  ) {
    this.wrapper.append(this.cellDom)
    this.#setGroups(spanCellData)
    this.updateCell()
  }

  get vLines(): TableLine[] {
    return this.table.vLines.lines
  }

  get hLines(): TableLine[] {
    return this.table.hLines.lines
  }

  // The selection

  get cellData(): GridCell[] {
    return sortCells(this.#selectedCells)
  }

  get startCell(): GridCell | undefined {
    return this.cellData.at(0)
  }

  get endCell(): GridCell | undefined {
    return this.cellData.at(-1)
  }

  mousedown(event: MouseEvent): void {
    const isOnLine = event.target instanceof Element && event.target.matches('.table-line-wrapper path')
    if (event.shiftKey || isOnLine || !isMainButton(event)) return
    const cell = this.#findCell(event)
    this.#anchorCell = cell
    this.#lastCell = cell
    if (event.ctrlKey) {
      if (this.#selectedCells.has(toCellKey(cell))) return
      this.#selectedCells.add(toCellKey(cell))
      this.#drawCellHighlight([cell, cell])
    } else {
      trackDrag(this.table.container, (move) => this.mousemove(move))
      this.selectCell(...cell)
    }
    this.#reportSelection(event)
  }

  mousemove(event: MouseEvent): void {
    const cell = this.#findCell(event)
    if (toCellKey(cell) === toCellKey(this.#lastCell)) return
    this.#lastCell = cell
    this.selectCell(listCells(growOverGroups(boxAround([this.#anchorCell, cell]), this.getSpanCellData())))
    this.#reportSelection(event)
  }

  /** Selects the listed cells, or one cell with all that are merged with it. */
  selectCell(rowOrCells: number | readonly GridCell[], col?: number): void {
    if (typeof rowOrCells !== 'number') this.#selectedCells = new Set(rowOrCells.map(toCellKey))
    else if (col !== undefined) {
      this.#selectedCells = new Set(this.getSpanCell(rowOrCells, col) ?? [toCellKey([rowOrCells, col])])
    }
    const corners = cornersOf(this.#selectedCells)
    if (corners) this.#drawCellHighlight(boxAround(corners))
  }

  clean(): void {
    this.#selectedCells.clear()
    for (const name of ['x', 'y', 'width', 'height']) this.cellDom.removeAttribute(name)
  }

  // Merged cells

  spanCell(): void {
    if (!this.#isSelectionWhole()) return
    const touched = this.#findGroupsWith(this.#selectedCells)
    for (const group of touched) this.spanCellData.delete(group)
    this.#addGroup([...this.#selectedCells, ...touched.flatMap((group) => [...group])])
    this.updateCell()
    this.table.handleEvents(ViewerEventName.ANNOT_TABLE_SPAN_CELL)
  }

  splitCell(): void {
    if (!this.#isSelectionWhole()) return
    // Whole groups: one of which only a part is selected is cut again by what is left of it.
    for (const group of this.#findGroupsWith(this.#selectedCells)) {
      for (const [line, gap] of this.#getCutMap(group)) line.revertCut(gap)
    }
    this.removeSpanCellData(this.#selectedCells)
    this.updateCell()
    this.table.handleEvents(ViewerEventName.ANNOT_TABLE_SPLIT_CELL)
  }

  /** Cuts the lines that run through merged cells, and lets the selection follow lines that have moved. */
  updateCell(): void {
    const gapsByLine = new Map<TableLine, LineGap[]>()
    for (const group of this.spanCellData) {
      for (const [line, gap] of this.#getCutMap(group)) gapsByLine.set(line, [...(gapsByLine.get(line) ?? []), gap])
    }
    for (const [line, gaps] of gapsByLine) line.cut(gaps)
    this.selectCell(this.cellData)
  }

  removeSpanCellData(cells: ReadonlySet<string>): void {
    for (const group of this.spanCellData) {
      for (const key of cells) group.delete(key)
      if (!group.size) this.spanCellData.delete(group)
    }
  }

  updateSpanCellDataAfterAddLine(index: number, dir: LineDirection): void {
    this.#setGroups(groupsAfterAddedLine(this.getSpanCellData(), index, dir))
  }

  updateSpanCellDataAfterRemoveLine(index: number, dir: LineDirection): void {
    this.#setGroups(groupsAfterRemovedLine(this.getSpanCellData(), index, dir))
  }

  getSpanCell(row: number, col: number): Set<string> | null {
    return this.#findGroupsWith([toCellKey([row, col])]).at(0) ?? null
  }

  getSpanCellData(): CellGroup[] {
    return Array.from(this.spanCellData, (group) => Array.from(group, fromCellKey))
  }

  #findCell(event: MouseEvent): GridCell {
    const { rowNum, colNum } = this.table.getCellPoint(...getPointInLayer(event, this.table.container))
    return [rowNum, colNum]
  }

  #reportSelection(event: MouseEvent): void {
    const eventName = ViewerEventName.ANNOT_TABLE_CELL_ACTIVE
    this.table.handleEvents(eventName, { eventName, event, cellData: this.cellData })
  }

  #drawCellHighlight([[firstRow, firstCol], [lastRow, lastCol]]: CellBox): void {
    const [top, bottom] = this.table.hLines.getBandEdges(firstRow, lastRow)
    const [left, right] = this.table.vLines.getBandEdges(firstCol, lastCol)
    setAttributes(this.cellDom, { x: left, y: top, width: right - left, height: bottom - top })
  }

  /** Whether the selection can be merged or split: as many cells as lie between its first and its last. */
  #isSelectionWhole(): boolean {
    const { size } = this.#selectedCells
    const corners = cornersOf(this.#selectedCells)
    return !this.table.isFrozen && size > 1 && corners !== null && countCells(corners) === size
  }

  #findGroupsWith(keys: Iterable<string>): Set<string>[] {
    const wanted = [...keys]
    return [...this.spanCellData].filter((group) => wanted.some((key) => group.has(key)))
  }

  #addGroup(cells: Iterable<GridCell | string>): void {
    this.spanCellData.add(new Set(sortCells(cells).map(toCellKey)))
  }

  #setGroups(groups: readonly CellGroup[]): void {
    this.spanCellData.clear()
    for (const group of groups) this.#addGroup(group)
  }

  /** The lines inside a merged cell, each with the stretch that the cell covers. */
  #getCutMap(group: ReadonlySet<string>): Map<TableLine, LineGap> {
    const cuts = new Map<TableLine, LineGap>()
    const corners = cornersOf(group)
    if (!corners) return cuts
    const [[top, left], [bottom, right]] = corners
    for (const line of this.hLines.slice(top, bottom)) cuts.set(line, this.table.vLines.getBandEdges(left, right))
    for (const line of this.vLines.slice(left, right)) cuts.set(line, this.table.hLines.getBandEdges(top, bottom))
    return cuts
  }
}

/** The first and the last cell in the order of reading. */
function cornersOf(keys: ReadonlySet<string>): CellBox | null {
  const cells = sortCells(keys)
  return cells.length ? [cells[0], cells[cells.length - 1]] : null
}
