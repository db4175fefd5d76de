import { groupBy } from 'lodash-es'
import type { Side } from './drawings/placeAddedTextBox'
import { byAnchor, getRelationKey, type TextChange, TextChangeType } from './TextChange'

/** One mark to draw. */
export interface TextMarkSpec {
  changeType: TextChangeType
  /** One record; or the removed and the added half; or the two swapped texts in the page's order. */
  changes: TextChange[]
  /** With "right", the box of a new text may still go left where that is freer. */
  addTextRectDirection: Side
}

/** How many characters a leader takes before its box begins. */
const LEADER_LENGTH = 2
/** The margin before a line counts as room for this many characters. */
const MARGIN_LENGTH = 3

/** The marks in reading order. `getLineStart` gives the offset at which the line of a character begins. */
export function planMarks(changes: readonly TextChange[], getLineStart: (offset: number) => number): TextMarkSpec[] {
  const marked = changes.filter(({ changeType }) => changeType !== TextChangeType.DEFAULT)
  const marks = Object.values(groupBy(marked, getRelationKey))
    .sort((a, b) => byAnchor(a[0], b[0]))
    .map((group): TextMarkSpec => ({ changeType: group[0].changeType, changes: group, addTextRectDirection: 'right' }))

  const withBox = marks.filter(({ changeType }) => [TextChangeType.ADD, TextChangeType.REPLACE].includes(changeType))
  const lines = groupBy(withBox, (mark) => getLineStart(mark.changes[0].anchorIndexes[0]))
  for (const [lineStart, line] of Object.entries(lines)) turnCrowdedBoxesLeft(line, Number(lineStart))
  return marks
}

/** A box that would run into the next mark of its line goes left, if there is more room. */
function turnCrowdedBoxesLeft(line: readonly TextMarkSpec[], lineStart: number): void {
  let roomBefore = line[0].changes[0].anchorIndexes[0] - lineStart + MARGIN_LENGTH
  for (const [position, next] of line.slice(1).entries()) {
    const mark = line[position]
    const [first, newText = first] = mark.changes
    const roomBehind = next.changes[0].anchorIndexes[0] - first.anchorIndexes[1]
    if (roomBehind < newText.count + LEADER_LENGTH && roomBefore > roomBehind) mark.addTextRectDirection = 'left'
    roomBefore = roomBehind
  }
}
