import type { Rect, XYPoint } from '@viewer/core/viewerUtils'
import type { TextSelectionBase } from './TextSelectionBase'

/** The caret of a selection: the box of the character at `pos`, in CSS pixels of the page as shown. */
export class SelectionCursor {
  start?: XYPoint
  end?: XYPoint
  height = 0
  /** The character's box; none when the page has no such character or could not be asked. It never rejects. */
  readonly resolved: Promise<Rect | undefined>

  constructor(
    readonly pos: number,
    readonly selection: TextSelectionBase,
  ) {
    this.resolved = this.#locate()
  }

  async #locate(): Promise<Rect | undefined> {
    // Most cursors are never waited for. An engine that has failed tells so at the selection's other questions.
    const box = await this.selection.getCharOutline(this.pos).catch(() => undefined)
    if (!box) return undefined
    const [x1, y1, x2, y2] = box
    this.start = { x: x1, y: y1 }
    this.end = { x: x2, y: y2 }
    this.height = y2 - y1
    return box
  }
}
