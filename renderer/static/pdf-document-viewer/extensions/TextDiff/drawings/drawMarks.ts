import type { Point, Rect } from '@viewer/core/viewerUtils'
import { MarkerFactory } from './MarkerFactory'
import { PROOFREAD_MARK_STYLE } from './markStyle'
import { ProofreadMarkBuilder as builder } from './ProofreadMarkBuilder'
import type { TextBox } from './placeAddedTextBox'

const { COLOR, RECT_RADIUS } = PROOFREAD_MARK_STYLE

/** The proofreaders' deletion sign: a stroke with two loops, 20 wide and 9 high. */
const DELETE_MARK_PATH =
  'M1 6.5C2 3 3.6 0.6 5.6 0.6C8.6 0.6 11.4 9 8.9 9C6.4 9 9.4 0.6 12.9 0.6C16 0.6 18.6 6.9 16.5 6.9C14.4 6.9 17 1.4 20 0.6'

/** All carets look alike, so they share one marker. */
const CARET = { name: 'ROpenArrow', idSuffix: 'proofread-caret' }

/** The frame, with the deletion sign on its last corner. */
export function drawDeleteMark(lineRects: readonly Rect[]): SVGElement[] {
  const [, top, right] = builder.toFrameRect(lineRects[lineRects.length - 1])
  const transform = `translate(${right - RECT_RADIUS - 2},${top - RECT_RADIUS - 3})`
  const sign = builder.createPathEle({ d: DELETE_MARK_PATH, transform }, 'delete-line')
  return [...builder.drawingOriginalTextRects(lineRects), sign]
}

/** The leader begins at the foot of the place of insertion, where the caret stands. */
export function drawAddMark(leader: readonly Point[], box: TextBox): SVGElement[] {
  MarkerFactory.create(CARET.name, COLOR, CARET.idSuffix, { refX: '2' })
  const line = builder.createPolylineEle(leader, { 'marker-start': `url(#${CARET.name}-${CARET.idSuffix})` })
  return [line, builder.drawingTextAndTextRect(box)]
}

export function drawReplaceMark(lineRects: readonly Rect[], leader: readonly Point[], box: TextBox): SVGElement[] {
  const frame = builder.drawingOriginalTextRects(lineRects)
  return [...frame, builder.createPolylineEle(leader), builder.drawingTextAndTextRect(box)]
}
