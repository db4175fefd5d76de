import type { AnnotationWidget } from '../annotations/AnnotationWidget'

/** Every live widget of one viewer, by id and by page. */
export class WidgetManager {
  readonly widgets = new Map<string, AnnotationWidget>()
  readonly widgetsOfPage = new Map<number, Map<string, AnnotationWidget>>()

  add(widget: AnnotationWidget): void {
    const { id, pageNumber } = widget
    const earlier = this.widgets.get(id)
    if (earlier && earlier.pageNumber !== pageNumber) this.widgetsOfPage.get(earlier.pageNumber)?.delete(id)
    this.widgets.set(id, widget)
    const ofPage = this.widgetsOfPage.get(pageNumber) ?? new Map<string, AnnotationWidget>()
    this.widgetsOfPage.set(pageNumber, ofPage.set(id, widget))
  }

  get(id: string): AnnotationWidget | undefined {
    return this.widgets.get(id)
  }

  remove({ id }: AnnotationWidget): void {
    const registered = this.widgets.get(id)
    if (!registered) return
    // Forgotten first: a widget announces its destruction, and that leads back here.
    this.widgets.delete(id)
    this.widgetsOfPage.get(registered.pageNumber)?.delete(id)
    if (!registered.destroyed) registered.destroy()
  }

  /** 0 for a page without widgets. */
  getMaxZIndex(pageNumber: number): number {
    return this.getWidgetsByPage(pageNumber).reduce((max, { zIndex }) => Math.max(max, zIndex), 0)
  }

  getWidgetsByPage(pageNumber: number): AnnotationWidget[] {
    return [...(this.widgetsOfPage.get(pageNumber)?.values() ?? [])]
  }

  /** Widgets are stacked by their order in the layer, so this puts the highest on top. */
  sortedWidgetDom(pageNumber: number): void {
    // One that is not shown, such as a reply, stays so.
    const shown = this.getWidgetsByPage(pageNumber).filter(({ dom }) => dom.parentElement)
    const stack = shown.sort((a, b) => a.zIndex - b.zIndex).map(({ dom }) => dom)
    stack.at(0)?.parentElement?.append(...stack)
  }

  /** Forgets the widgets without destroying them: their pages are discarded at the same time. */
  destroy(): void {
    this.widgets.clear()
    this.widgetsOfPage.clear()
  }
}
