import type { Point } from '@viewer/core/viewerUtils'
import { setDataAttributes } from '../setDataAttributes'
import { isMainButton } from '../trackDrag'
import type { ControlBar } from './ControlBar'
import type { OperationOption } from './OperationOption'

/** One button. It acts on the press, not on the click, so that "move" can begin its drag with it. */
export class ControlBarItem {
  readonly type: string
  readonly handleDOMEvents: OperationOption['handleDOMEvents']
  readonly allowChecked: boolean
  readonly li: HTMLElement
  /** Where the button was last pressed, in coordinates of the document. */
  pressPoint: Point = [0, 0]
  #checked = false

  constructor(
    readonly controlBar: ControlBar,
    option: OperationOption,
  ) {
    this.type = option.type
    this.handleDOMEvents = option.handleDOMEvents
    this.allowChecked = option.allowChecked ?? false
    this.li = option.render(this)
    this.li.dataset.type = this.type
    this.li.classList.add(...(option.classNames ?? []))
    setDataAttributes(this.li, option.dataset)
    for (const [eventName, handler] of Object.entries(this.handleDOMEvents ?? {})) {
      this.li.addEventListener(eventName, (event) => handler(this, event))
    }
    this.li.addEventListener('mousedown', (event) => this.#press(event))
  }

  get checked(): boolean {
    return this.#checked
  }

  set checked(checked: boolean) {
    if (!this.allowChecked) return
    this.#checked = checked
    this.li.classList.toggle('active', checked)
  }

  get eventBus(): ControlBar['eventBus'] {
    return this.controlBar.eventBus
  }

  get annotationId(): string {
    return this.controlBar.annotationId
  }

  /** @deprecated Use `controlBar`. */
  get operationBar(): ControlBar {
    return this.controlBar
  }

  #press(event: MouseEvent): void {
    if (!isMainButton(event)) return
    this.pressPoint = [event.pageX, event.pageY]
    this.checked = !this.checked
    this.eventBus.dispatch('ctrlChange', this)
  }
}
