import { keepInside, type Point, type Rect } from '@viewer/core/viewerUtils'
import { clamp } from 'lodash-es'
import { PROOFREAD_MARK_STYLE as STYLE } from './markStyle'

export type Side = 'left' | 'right'

export interface TextSize {
  text: string
  /** On one line. */
  textWidth: number
  lineHeight: number
  fontSize: number
}

export interface TextBox extends TextSize {
  rect: Rect
  /** What is painted of `rect`. */
  paintedRect: Rect
  side: Side
  borderRadius: number
}

export interface TextBoxRequest extends TextSize {
  /** How many lines the text takes when it is broken to this width. */
  countLines(width: number): number
  /** Where the leader stops rising, and how far it then runs to either side. */
  startPoint: Point
  offsetX: number
  pageWidth: number
  pageHeight: number
  addTextRectDirection: Side
  /** Answers with the one of the two places that covers less. */
  getMinOverlapAreaRect(candidates: [right: Rect, left: Rect]): Promise<Rect>
}

const PAGE_MARGIN = 15
const OUTER_PADDING = STYLE.ADDED_TEXT_CONTAINER_VERTICAL_PADDING
/** What a box takes beyond its text, on each side. */
const EXTRA_Y = OUTER_PADDING + STYLE.ADDED_TEXT_CONTENT_VERTICAL_PADDING + STYLE.ADDED_TEXT_CONTENT_BORDER
const EXTRA_X = STYLE.ADDED_TEXT_CONTENT_HORIZONTAL_PADDING + STYLE.ADDED_TEXT_CONTENT_BORDER

/** The box of a new text at the end of its leader. Its last line is level with the leader, unless the page ends. */
export async function placeAddedTextBox(request: TextBoxRequest): Promise<TextBox> {
  const [right, left] = [layOutBox(request, 'right'), layOutBox(request, 'left')]
  if (!isUsable(request, 'right')) return left
  if (!isUsable(request, 'left')) return right
  if (request.addTextRectDirection === 'left') return left
  return (await request.getMinOverlapAreaRect([right.paintedRect, left.paintedRect])) === left.paintedRect
    ? left
    : right
}

/** The width that is left for text between the leader's end and the page's margin. */
function getRoom({ startPoint: [x], offsetX, pageWidth }: TextBoxRequest, side: Side): number {
  return (side === 'left' ? x : pageWidth - x) - offsetX - PAGE_MARGIN - 2 * EXTRA_X
}

/** The whole text fits on a line, or at least two characters do. */
function isUsable(request: TextBoxRequest, side: Side): boolean {
  const { text, textWidth } = request
  return getRoom(request, side) >= Math.min(textWidth, (2 * textWidth) / [...text].length)
}

function getHeight({ textWidth, lineHeight, countLines }: TextBoxRequest, room: number): number {
  const lines = textWidth <= room ? 1 : countLines(room)
  return lines * lineHeight + 2 * EXTRA_Y
}

function layOutBox(request: TextBoxRequest, side: Side): TextBox {
  const { text, textWidth, lineHeight, fontSize, startPoint, offsetX, pageWidth, pageHeight } = request
  const fullRoom = pageWidth - 2 * (PAGE_MARGIN + EXTRA_X)
  const sideRoom = clamp(getRoom(request, side), 2 * fontSize, fullRoom)
  const room = getHeight(request, sideRoom) > pageHeight ? fullRoom : sideRoom
  const width = Math.min(room, textWidth) + 2 * EXTRA_X
  // What even the whole page cannot hold is scrolled to inside the box.
  const height = Math.min(getHeight(request, room), pageHeight)

  const halfLine = lineHeight / 2 + EXTRA_Y
  const left = side === 'right' ? startPoint[0] + offsetX : startPoint[0] - offsetX - width
  const bottom = startPoint[1] + halfLine
  const rect = keepInside([left, bottom - height, left + width, bottom], pageWidth, pageHeight)
  const paintedRect: Rect = [rect[0], rect[1] + OUTER_PADDING, rect[2], rect[3] - OUTER_PADDING]
  const borderRadius = halfLine - STYLE.ADDED_TEXT_CONTENT_BORDER
  return { text, textWidth, lineHeight, fontSize, rect, paintedRect, side, borderRadius }
}
