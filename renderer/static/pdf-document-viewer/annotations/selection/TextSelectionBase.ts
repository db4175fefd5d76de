import type { PageTextQueries } from '@viewer/core/pageText/PageTextQueries'
import {
  getBoundingRect,
  type OutlineType,
  type Point,
  type Rect,
  shiftRect,
  type XYPoint,
} from '@viewer/core/viewerUtils'
import { SelectionCursor } from './SelectionCursor'
import type { TextPageView } from './TextPageView'

/** Places in a page's text: place i lies before character i. Both are -1 for a press that found no text. */
export interface SelectionEnds {
  /** Where the selection began. */
  readonly anchor: number
  /** The end that moves. */
  readonly head: number
}

/** A range of one page's characters. It never changes, and its outlines keep the zoom at which they were asked for. */
export abstract class TextSelectionBase implements SelectionEnds {
  text: string | null = null
  /** One rectangle for each run of text. Empty until `getOutlines` has answered. */
  outlines: OutlineType[] = []
  readonly cursor: SelectionCursor
  /** The point of the unrotated page from which the selection was found. */
  point?: Point

  constructor(
    readonly anchor: number,
    readonly head: number = anchor,
    readonly parameters: { pageView: TextPageView },
  ) {
    this.cursor = new SelectionCursor(head, this)
  }

  abstract getOutlines(): Promise<OutlineType[]>

  get from(): number {
    return Math.min(this.anchor, this.head)
  }

  get to(): number {
    return Math.max(this.anchor, this.head)
  }

  get size(): number {
    return this.to - this.from
  }

  /** Positive when the head lies after the anchor. */
  get direction(): number {
    return this.head - this.anchor
  }

  get cursorResolved(): Promise<OutlineType | undefined> {
    return this.cursor.resolved
  }

  get pageView(): TextPageView {
    return this.parameters.pageView
  }

  get pdfPage(): PageTextQueries {
    return this.pageView.pdfPage
  }

  get pageNumber(): number {
    return this.pdfPage.pageNumber
  }

  get scale(): number {
    const { scale, userUnit } = this.pageView.viewport
    return scale * userUnit
  }

  /** A caret behind the last character takes that character's box. */
  async getCharOutline(index: number): Promise<OutlineType | undefined> {
    if (index < 0) return undefined
    const count = await this.pdfPage.getCharCount()
    const rects = await this.pdfPage.getRangeRects(count && index >= count ? index - 1 : index, 1)
    return (await this.toOutlines(rects)).at(0)
  }

  /** The caret's line at the head, measured from the top left of the outlines' bounds. Null without outlines. */
  async getCursorPath(): Promise<[start: XYPoint, end: XYPoint] | null> {
    const outlines = await this.getOutlines()
    const charBox = await this.cursorResolved
    const isForward = this.direction > 0
    const line = outlines.at(isForward ? -1 : 0)
    if (!line) return null
    const [left, top] = getBoundingRect(outlines)
    const [x1, y1, x2, y2] = shiftRect((!this.size && charBox) || line, -left, -top)
    // In a turned view the lines run downwards, leftwards or upwards.
    const { rotation } = this.pageView
    const isAtFarSide = isForward === rotation < 180
    if (rotation % 180) {
      const y = isAtFarSide ? y2 : y1
      return [
        { x: x1, y },
        { x: x2, y },
      ]
    }
    const x = isAtFarSide ? x2 : x1
    return [
      { x, y: y1 },
      { x, y: y1 + this.cursor.height },
    ]
  }

  protected async toOutlines(rects: readonly Rect[]): Promise<OutlineType[]> {
    const service = this.pdfPage.selectTextService
    return service.convertToViewportRectangle(rects, await service.getOriginalPageInfo(this.pageNumber))
  }
}
