import { getBoundingRect, type Rect } from './geometry'
import { createSvgElement, setAttributes } from './svg'

/** The boxes of selected text, for an SVG element placed at the top left corner of their bounds. */
export function createTextBoxRects(rects: readonly Readonly<Rect>[]): DocumentFragment {
  const [left, top] = getBoundingRect(rects)
  const fragment = document.createDocumentFragment()
  for (const [x1, y1, x2, y2] of rects) {
    const box = createSvgElement('rect', 'text-box')
    setAttributes(box, { width: x2 - x1, height: y2 - y1, x: x1 - left, y: y1 - top })
    fragment.append(box)
  }
  return fragment
}

export function getTextCursorSize(rect: Readonly<Rect>): number {
  return rect[3] - rect[1]
}

/** Puts a cursor before or after a character. An existing `line` is moved instead of a new one made. */
export function createTextCursor(
  position: 'start' | 'end',
  rect: Readonly<Rect>,
  line?: SVGLineElement | null,
): SVGLineElement {
  const cursor = line ?? createSvgElement('line', 'text-cursor')
  const x = position === 'start' ? rect[0] : rect[2]
  setAttributes(cursor, { x1: x, x2: x, y1: rect[1], y2: rect[1] + getTextCursorSize(rect), 'data-pos': position })
  return cursor
}
