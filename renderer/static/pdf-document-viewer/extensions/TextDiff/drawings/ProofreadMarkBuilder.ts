import { createSvgElement, type Point, type Rect, setAttributes } from '@viewer/core/viewerUtils'
import { PROOFREAD_MARK_STYLE } from './markStyle'
import type { TextBox } from './placeAddedTextBox'
import { type PathPoint, toPathData } from './toPathData'

const { RECT_RADIUS, TEXT_RECT_HEIGHT_DELTA } = PROOFREAD_MARK_STYLE
/** The frame of a line wrap, which has no width of its own. */
const EMPTY_WIDTH = 4

type Attributes = Record<string, string | number>

function createShape(tag: keyof SVGElementTagNameMap, attributes: Attributes, ...classNames: string[]): SVGElement {
  const shape = createSvgElement(tag, 'annotation-border', 'proofread-mark', ...classNames)
  setAttributes(shape, attributes)
  return shape
}

function toBoxAttributes([x1, y1, x2, y2]: Rect): Attributes {
  return { x: x1, y: y1, width: x2 - x1, height: y2 - y1 }
}

/** The frame of one line of text, which leaves air above and below. */
function toFrameRect([x1, y1, x2, y2]: Rect): Rect {
  return [x1, y1 - TEXT_RECT_HEIGHT_DELTA / 2, x2 > x1 ? x2 : x1 + EMPTY_WIDTH, y2 + TEXT_RECT_HEIGHT_DELTA / 2]
}

function createPathEle(attributes: Attributes, ...classNames: string[]): SVGElement {
  return createShape('path', attributes, ...classNames)
}

function createPolylineEle(points: readonly Point[], attributes: Attributes = {}): SVGElement {
  return createShape('polyline', { points: points.join(' '), ...attributes })
}

/** The box with a new text, which is never read as markup. */
function drawingTextAndTextRect({ text, fontSize, lineHeight, rect, borderRadius }: TextBox): SVGElement {
  const box = createShape('foreignObject', toBoxAttributes(rect))
  box.style.fontSize = `${fontSize}px`
  box.style.lineHeight = `${lineHeight}px`
  const paragraph = box.appendChild(document.createElement('div')).appendChild(document.createElement('p'))
  paragraph.className = 'proofread-mark-text-content'
  paragraph.style.borderRadius = `${borderRadius}px`
  paragraph.textContent = text
  return box
}

/** The frame around a text. Over several lines it opens in the first and closes in the last. */
function drawingOriginalTextRects(lineRects: readonly Rect[]): SVGElement[] {
  const frames = lineRects.map(toFrameRect)
  if (frames.length === 1) return [createShape('rect', { ...toBoxAttributes(frames[0]), rx: RECT_RADIUS })]
  return frames.map(([left, top, right, bottom], line) => {
    const middle = (top + bottom) / 2
    const edge = (side: 'top' | 'bottom', y: number): PathPoint[] => {
      const isFirst = line === 0
      const isLast = line === frames.length - 1
      const points: PathPoint[] = [['moveTo', left, isFirst ? middle : y]]
      if (isFirst) points.push([`${side}-left`, left, y])
      if (isLast) points.push([`${side}-right`, right, y])
      return [...points, ['lineTo', right, isLast ? middle : y]]
    }
    return createPathEle({ d: toPathData([...edge('top', top), ...edge('bottom', bottom)]) })
  })
}

/** The shapes of which the marks are made. */
export const ProofreadMarkBuilder = {
  toFrameRect,
  createPathEle,
  createPolylineEle,
  drawingTextAndTextRect,
  drawingOriginalTextRects,
}
