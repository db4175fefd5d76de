/*
 * Connects a table's grid widget with its stored record and the viewer's event bus. Calls from
 * outside, such as merging cells or inserting lines, pass through to the widget, which does the
 * work and reports back through the handleEvents callback given to it in createWidget. A report of
 * a changed grid is dispatched and then saved from the widget's present state, while a report of a
 * new selection is dispatched and nothing more.
 */
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType, ViewerEventName } from '@viewer/core/viewerUtils'
import { AnnotationElement } from '../AnnotationElement'
import type { OutlineType, WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { CustomAnnotClass, CustomAnnotConfig } from '../customTypes/CustomAnnotConfig'
import { createCustomClass } from '../customTypes/createCustomClass'
import type { ElementParameters } from '../ElementParameters'
import type { TableCell } from './TableCell'
import { TableWidget } from './TableWidget'
import type { LineDirection, TableReport } from './tableEvents'

/** A stored table. Every change that the user makes to its grid is announced and then saved at once. */
export class TableAnnotationElement extends AnnotationElement<TableWidget> {
  constructor(parameters: ElementParameters) {
    super(parameters)
    this.buildView()
    this.resizeAbility = this.createResizeAbility()
  }

  createWidget(parameters: WidgetParameters, config: WidgetConfig): TableWidget {
    // Placed after the spread, so this callback wins over one already in the config.
    return new TableWidget(parameters, { ...config, handleEvents: (...report) => this.#handleReport(...report) })
  }

  override check(): boolean {
    return this.widget.validate()
  }

  override setOutline(outline: Readonly<OutlineType>): void {
    super.setOutline(outline)
    // Has to follow the base call, because the lines are fitted to the width and height that the
    // new outline gives.
    this.widget.redraw()
  }

  /** A new record ends the widget's mode, so the button that began it must not stay pressed. */
  override updateViewByData(data: AnnotationData): void {
    // Asked before the base call, after which the mode is over and both answers would be false.
    if (this.deleting || this.inserting) this.controlBar?.uncheck()
    super.updateViewByData(data)
  }

  override toJSON(): AnnotationData {
    const { hLines, vLines, spanCellData } = this.widget.toData()
    // The widget's grid comes last and so replaces any grid fields in the base record.
    return { ...super.toJSON(), hLines, vLines, spanCellData }
  }

  /** Stores the record without drawing it again, which would end the mode and drop the selection. */
  updateAnnotation(): void {
    this.data = this.toJSON()
    this.annotationService.updateAnnotations([this.data], { forceRender: false })
  }

  get tableCell(): TableCell {
    return this.widget.tableCell
  }

  get deleting(): boolean {
    return this.widget.deleting
  }

  get inserting(): boolean {
    return this.widget.inserting
  }

  readyMoveLine(path: Element, dir: LineDirection): void {
    // In delete mode a press on a line must not start a drag, as the click that follows deletes
    // the line.
    if (!this.widget.removing && !this.locked) this.widget.readyMoveLine(path, dir)
  }

  spanCell(): void {
    this.widget.spanCell()
  }

  splitCell(): void {
    this.widget.splitCell()
  }

  insertLine(dir: LineDirection): void {
    this.widget.insertLine(dir)
  }

  cancelInsertLine(): void {
    this.widget.cancelInsertLine()
  }

  deleteLine(): void {
    this.widget.deleteLine()
  }

  cancelDeleteLine(): void {
    this.widget.cancelDeleteLine()
  }

  getCellPoint(x: number, y: number): { rowNum: number; colNum: number } {
    return this.widget.getCellPoint(x, y)
  }

  getRowHeight(row: number): number {
    return this.widget.getRowHeight(row)
  }

  getColWidth(col: number): number {
    return this.widget.getColWidth(col)
  }

  /**
   * Adds the element to what the widget reports: an inserted row line goes out as dir 'H', action
   * 'ADD' and this annotation. Merging and splitting have no payload, so their listeners get the
   * element itself.
   */
  #handleReport(...[name, payload]: TableReport): void {
    // Selecting cells changes nothing in the record, so this returns before the save.
    if (name === ViewerEventName.ANNOT_TABLE_CELL_ACTIVE) {
      this.eventBus.dispatch(name, { ...payload, annotation: this })
      return
    }
    if (name === ViewerEventName.ANNOT_TABLE_LINE_CHANGED)
      this.eventBus.dispatch(name, { ...payload, annotation: this })
    else this.eventBus.dispatch(name, this)
    // A drag can outlive its table, whose record would then come back.
    if (!this.destroyed) this.updateAnnotation()
  }
}

export function createCustomTableClass(config: CustomAnnotConfig): CustomAnnotClass {
  return createCustomClass(TableAnnotationElement, AnnotationType.Table, config)
}
