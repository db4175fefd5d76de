/*
 * Turns a press on a built-in button into a call on the annotation or on the application. Table
 * editing and moving go to the target itself, while copying and marking selected text go to the
 * `UIManager`. Most operations end with that one call, but `move` starts a drag that lasts until
 * the pointer is released.
 */
import type { Point } from '@viewer/core/viewerUtils'
import { AnnotationWidget, type OutlineType } from '../AnnotationWidget'
import { findAnnotationLayer, getHostScale, trackDrag } from '../trackDrag'
import type { ControlBarItem } from './ControlBarItem'

/** An element or a widget. The optional members are those of squares and tables. */
export interface OperationTarget {
  readonly id: string
  readonly outline: OutlineType
  /**
   * Takes the step since the last call, not the distance from the start.
   */
  move(dx: number, dy: number): void
  moveEnd(start: Point): void
  highlight?(): unknown
  insertLine?(direction: 'H' | 'V'): void
  cancelInsertLine?(): void
  deleteLine?(): void
  cancelDeleteLine?(): void
  spanCell?(): void
  splitCell?(): void
}

export interface OperationApplication {
  /**
   * While this is null, the operations that go through it do nothing.
   */
  readonly UIManager: {
    removeWidget(widget: AnnotationWidget): void
    copy(): unknown
    highlightText(kind?: 'Highlight' | 'Rect'): unknown
    underline(): unknown
    strikeOut(): unknown
  } | null
  removeAnnotationById(id: string): unknown
}

/** Carries out a built-in operation. A registered one acts through its own `handleDOMEvents`. */
export function handleControlBarOperation(item: ControlBarItem, target: OperationTarget, app: OperationApplication) {
  switch (item.type) {
    case 'delete':
      return target instanceof AnnotationWidget
        ? app.UIManager?.removeWidget(target)
        : app.removeAnnotationById(target.id)
    case 'h-line-add':
      // `checked` chooses between starting the mode and leaving it, so the item must have its new
      // state before this runs.
      return item.checked ? target.insertLine?.('H') : target.cancelInsertLine?.()
    case 'v-line-add':
      return item.checked ? target.insertLine?.('V') : target.cancelInsertLine?.()
    case 'line-delete':
      return item.checked ? target.deleteLine?.() : target.cancelDeleteLine?.()
    case 'span-cell':
      return target.spanCell?.()
    case 'split-cell':
      return target.splitCell?.()
    case 'copy-text':
      return app.UIManager?.copy()
    case 'highlight':
      // Squares and text selections share this button. A selection is marked through the
      // `UIManager`, a square through its own `highlight`.
      return isTextSelection(target) ? app.UIManager?.highlightText() : target.highlight?.()
    case 'square-highlight':
      return app.UIManager?.highlightText('Rect')
    case 'strike-out':
      return app.UIManager?.strikeOut()
    case 'underline':
      return app.UIManager?.underline()
    case 'move':
      return drag(target, item)
  }
}

function isTextSelection(target: OperationTarget): boolean {
  return target instanceof AnnotationWidget && target.data.subtype === 'SelectText'
}

function drag(target: OperationTarget, { li, pressPoint }: ControlBarItem): void {
  // Read before the first step, because `moveEnd` needs the corner from which the whole drag
  // began.
  const [left, top] = target.outline
  const scale = getHostScale(findAnnotationLayer(li) ?? li)
  // Counting from the press keeps the distance covered before the first move event.
  let [lastX, lastY] = pressPoint
  document.body.style.userSelect = 'none'
  trackDrag(
    document,
    ({ pageX, pageY }) => {
      // Pointer distances are in screen pixels. With a host scale of 2, a pointer that goes 20 to
      // the right moves the target by 10.
      target.move((pageX - lastX) / scale, (pageY - lastY) / scale)
      lastX = pageX
      lastY = pageY
    },
    () => {
      document.body.style.userSelect = 'unset'
      target.moveEnd([left, top])
    },
  )
}
