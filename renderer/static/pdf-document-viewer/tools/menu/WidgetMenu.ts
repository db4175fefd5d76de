/*
 * Builds a toggle button with a list of drawing tools and keeps at most one of them chosen. A
 * click on an entry goes through `handleUpdate` to the `selected` setter, which updates the
 * highlight and dispatches the choice on `eventBus`. Whether the list is open is separate state:
 * choosing a tool does not close it, and closing it keeps the tool.
 */
import { createSpriteIcon } from '@viewer/core/icons/createSpriteIcon'
import { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import type { AnnotationTypeName } from '@viewer/core/viewerUtils'
import './widgetMenu.css'

export interface WidgetMenuItem {
  icon: string
  widgetType: AnnotationTypeName
  title: string
  el: HTMLLIElement
}

export const WIDGET_MENU_ITEMS: readonly Omit<WidgetMenuItem, 'el'>[] = [
  { icon: 'text-box', widgetType: 'SelectText', title: '选择文本' },
  { icon: 'vector-square-solid', widgetType: 'Square', title: '矩形' },
  { icon: 'table-solid', widgetType: 'Table', title: '表格' },
  { icon: 'comments', widgetType: 'Text', title: 'Note' },
  { icon: 'line', widgetType: 'Line', title: '直线' },
  { icon: 'Ink', widgetType: 'Ink', title: '画笔' },
  { icon: 'polygon', widgetType: 'Polygon', title: '多边形' },
  { icon: 'polyline', widgetType: 'PolyLine', title: '折线' },
  { icon: 'text-diff', widgetType: 'TextDiff', title: '编辑文本' },
]

/** The floating menu from which the user picks a drawing tool. It only announces the choice. */
export class WidgetMenu {
  /** The payload is empty when no tool is chosen. */
  readonly eventBus = new ViewerEventBus<{ widgetMenuItemChange: Partial<WidgetMenuItem> }>()
  /**
   * Must stay above `dom`: fields are initialised in order, and `createView` reads these entries.
   * Each menu makes its own elements, because a DOM node can stand in only one place.
   */
  readonly menuItems: WidgetMenuItem[] = WIDGET_MENU_ITEMS.map((item) => ({ ...item, el: createEntry(item) }))
  readonly dom = this.createView()
  isOpened = false
  #selected: WidgetMenuItem | null = null

  setOpen(open: boolean): void {
    this.isOpened = open
    this.dom.classList.toggle('mark-opened', open)
    // The parent carries a class too, so its layout can react. Before `dom` is attached there is
    // no parent, and this does nothing.
    this.dom.parentElement?.classList.toggle('has-open-menu', open)
  }

  createView(): HTMLElement {
    const toggle = createSpriteIcon('marker-solid')
    toggle.classList.add('marker-icon')
    toggle.addEventListener('click', () => this.setOpen(!this.isOpened))

    const list = document.createElement('ul')
    list.append(...this.menuItems.map(({ el }) => el))
    list.addEventListener('click', ({ target }) => {
      // The click may land on the icon inside an entry, so the search climbs to its `li`.
      // `contains` rejects an `li` that encloses the whole menu.
      const entry = target instanceof Element ? target.closest('li') : null
      if (entry && list.contains(entry)) this.handleUpdate(entry.dataset.widgetType)
    })

    const root = document.createElement('div')
    root.className = 'mark-buttons-wrapper menu'
    root.append(toggle, list)
    return root
  }

  handleUpdate(widgetType?: string): void {
    const item = this.menuItems.find((candidate) => candidate.widgetType === widgetType)
    // A missing or empty type is no error and clears the choice. An unknown name throws here,
    // before the selection changes.
    if (widgetType && !item) throw new Error(`不被支持的控件类型 ${widgetType}`)
    this.selected = item ?? null
  }

  get selected(): WidgetMenuItem | null {
    return this.#selected
  }

  /** Choosing the chosen tool again puts it down. */
  set selected(item: WidgetMenuItem | null) {
    // With Square chosen, Square gives null and Ink gives Ink. Null gives null in either case, so
    // `reset` can be repeated, though each call still dispatches.
    this.#selected = item === this.#selected ? null : item
    for (const each of this.menuItems) each.el.classList.toggle('widget-icon-selected', each === this.#selected)
    // Spreading null yields `{}`, so listeners get an object even when no tool is chosen.
    this.eventBus.dispatch('widgetMenuItemChange', { ...this.#selected })
  }

  reset(): void {
    this.selected = null
  }

  destroy(): void {
    // Must come before `remove`, after which the parent can no longer be reached to drop its
    // class.
    this.setOpen(false)
    this.dom.remove()
  }
}

function createEntry({ icon, widgetType, title }: Omit<WidgetMenuItem, 'el'>): HTMLLIElement {
  const entry = document.createElement('li')
  entry.title = title
  entry.dataset.widgetType = widgetType
  entry.append(createSpriteIcon(icon))
  return entry
}
