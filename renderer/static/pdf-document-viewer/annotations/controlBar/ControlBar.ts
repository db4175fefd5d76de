import type { DatasetEntry } from '@viewer/core/annotationRecords'
import { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import { setBoxProperties } from '../setBoxProperties'
import { disableDrawingOn, setDataAttributes } from '../setDataAttributes'
import { ControlBarItem } from './ControlBarItem'
import type { ToolbarOperations } from './OperationOption'

export interface ControlBarOptions {
  dataset?: DatasetEntry[]
}

/** The buttons of one annotation, or of a widget being drawn, in groups around it. */
export class ControlBar {
  readonly CLASS_NAME = 'annotation-control-bar'
  /** By position. */
  readonly ctrls = new Map<string, ControlBarItem[]>()
  readonly eventBus = new ViewerEventBus<{ ctrlChange: ControlBarItem; show: ControlBar }>()
  readonly wrapper = disableDrawingOn(document.createElement('div'))
  annotationId = ''

  constructor(options?: ControlBarOptions) {
    this.setAttributes(options)
    this.eventBus.on('ctrlChange', (item) => {
      // A table stays in its mode of inserting or deleting lines while it is moved.
      if (item.type !== 'move') this.uncheck(item)
    })
  }

  setAttributes({ dataset = [] }: ControlBarOptions = {}): void {
    setDataAttributes(
      this.wrapper,
      dataset.filter(([key, value]) => key && value),
    )
  }

  /** Gives the bar's element, or null when there is no button to show. */
  render({ id, focus }: { id: string; focus?: boolean }, operations: ToolbarOperations): HTMLElement | null {
    this.annotationId = id
    for (const [position, options] of Object.entries(operations)) {
      const items = [...(this.ctrls.get(position) ?? []), ...options.map((option) => new ControlBarItem(this, option))]
      if (items.length) this.ctrls.set(position, items)
    }
    this.wrapper.classList.add('control-bar-wrapper')
    this.wrapper.dataset.targetId = id
    if (!this.ctrls.size) return null
    this.wrapper.replaceChildren(...Array.from(this.ctrls, ([position, items]) => this.#createList(position, items)))
    if (focus || this.wrapper.classList.contains('show')) this.show()
    return this.wrapper
  }

  show(): void {
    this.wrapper.classList.add('show')
    this.eventBus.dispatch('show', this)
  }

  hide(): void {
    this.wrapper.classList.remove('show')
  }

  /** The box that the bar stands around, in pixels of the layer. */
  move(top: number, left: number, width: number, height: number): void {
    setBoxProperties(this.wrapper, top, left, width, height)
  }

  uncheck(except?: ControlBarItem): void {
    for (const item of [...this.ctrls.values()].flat()) {
      if (item !== except) item.checked = false
    }
  }

  destroy(): void {
    this.wrapper.remove()
    // "delete" destroys the bar from within its own event, whose other listeners are still to run.
    setTimeout(() => this.eventBus.clear())
  }

  #createList(position: string, items: ControlBarItem[]): HTMLUListElement {
    const list = document.createElement('ul')
    list.classList.add(this.CLASS_NAME, `${this.CLASS_NAME}__${position}`)
    list.append(...items.map(({ li }) => li))
    return list
  }
}
