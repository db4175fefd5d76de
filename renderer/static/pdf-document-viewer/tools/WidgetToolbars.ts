import type { AnnotationWidget } from '../annotations/AnnotationWidget'
import { ControlBar } from '../annotations/controlBar/ControlBar'
import { handleControlBarOperation } from '../annotations/controlBar/handleControlBarOperation'
import type { ToolbarOperations } from '../annotations/controlBar/OperationOption'
import { getHostScale } from '../annotations/trackDrag'
import type { PdfViewerApp } from '../application/PdfViewerApp'

/** A bar's height and gap, and a scroll bar below it, in CSS pixels. */
const ROOM_FOR_BAR = 58

/** The control bars of widgets that stand alone, such as a text selection. */
export class WidgetToolbars extends Map<AnnotationWidget, ControlBar> {
  constructor(private readonly app: PdfViewerApp) {
    super()
  }

  async create(widget: AnnotationWidget, operations: ToolbarOperations, focus: boolean): Promise<void> {
    this.destroy(widget)
    if (widget.destroyed) return
    const { subtype, customType } = widget.data
    const bar = new ControlBar({ dataset: Object.entries({ subtype, customType }) })
    bar.eventBus.on('ctrlChange', (item) => handleControlBarOperation(item, widget, this.app))
    bar.render({ id: widget.id, focus }, operations)
    // Known before its place is, so that it can be shown, hidden or destroyed meanwhile.
    this.set(widget, bar)
    await this.place(widget)
  }

  /** Places a widget's bar, and attaches it: a page that has been out of sight for long comes back with a new layer. */
  async place(widget: AnnotationWidget): Promise<void> {
    const bar = this.get(widget)
    if (!bar) return
    const [left, top] = await widget.getToolbarPosition()
    if (this.get(widget) !== bar) return
    bar.move(top, left, widget.width, widget.height)
    const container = this.app.getPageLayer(widget.pageNumber)?.controlBarContainer
    if (bar.wrapper.parentNode !== container) container?.append(bar.wrapper)
    const { mainContainer } = this.app.appConfig
    const layerTop = container?.getBoundingClientRect().top ?? 0
    const shown = (mainContainer.getBoundingClientRect().bottom - layerTop) / getHostScale(mainContainer)
    bar.wrapper.classList.toggle('no-room-below', shown - top - widget.height < ROOM_FOR_BAR)
  }

  destroy(widget: AnnotationWidget): void {
    this.get(widget)?.destroy()
    this.delete(widget)
  }
}
