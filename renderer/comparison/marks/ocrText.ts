import { checkBoxOverlap, expandBox } from '@/base/values/boxes'
import type { OcrChar } from '@/session/api/compareResults'
import type { Rect } from '@/session/protocol/DiffRecord'

/** In points. The boxes of a scan's characters are rough: one that reaches no further into a change is not part of it. */
const TOLERANCE = 2

/** The text of a block's characters. With `marked`, changes stand in 【】, and an empty pair where text was inserted. */
export function ocrText(chars: readonly OcrChar[], boxes: readonly Rect[], marked: boolean): string {
  if (!marked) return chars.map(({ text }) => text).join('')

  const changes = boxes.filter((box) => box[2] !== box[0]).map((box) => expandBox(box, -TOLERANCE))
  const insertions = boxes.filter((box) => box[2] === box[0])
  const changed = chars.map(({ box }) => changes.some((change) => checkBoxOverlap(change, box)))

  const pieces = chars.map(({ box, text }, index) => {
    const opening = changed[index] && !changed[index - 1] ? '【' : ''
    const closing = changed[index] && !changed[index + 1] ? '】' : ''
    const isFollowed = insertions.some((point) => liesBetween(point, box, chars.at(index + 1)?.box))
    return opening + text + closing + (isFollowed ? '【】' : '')
  })
  return pieces.join('')
}

function liesBetween([left, top, , bottom]: Rect, char: Rect, next?: Rect): boolean {
  const x = Math.trunc(left)
  // The lines of a paragraph have their gaps at the same places.
  const isOnLine = top < char[3] && bottom > char[1]
  return isOnLine && x >= char[2] && (!next || x <= next[0])
}
