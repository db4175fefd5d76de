import { AFTER_NUMBER, BULLETS, CHINESE_ORDINAL, NAMED_CLAUSE, SENTENCE_END } from '../text/clauseSigns'
import { boxAround, centerY } from './boxes'
import { leavesRoom } from './leavesRoom'
import { median, type Placed, splitBefore, textOf } from './whiteSpace'

const LEADING_FACTOR = 1.5
/** Where a clause ends or begins, less space is enough. */
const LEADING_FACTOR_AT_END = 1.15
const SIZE_CHANGE = 0.15
// In em.
/** Beyond double spacing, whatever is usual in the flow. */
const MAX_LEADING = 2.7
const INDENT = 0.8
/** Lines that begin at one edge differ by less. Centred ones seldom do. */
const ALIGNED = 0.2
/** The deepest indent of a first line. Lines that begin further apart are centred or flush right, and no paragraph. */
const DEEPEST_INDENT = 8
/** Room left at a line's end, over and above the next word, that only the end of a paragraph explains. */
const SPARE_ROOM = 2

/** A line of the contents or of a price list: its dots fill it. */
const ENDS_AN_ENTRY = /([.…·] ?){4}\D{0,4}[\d.,]*\d\D{0,4}$/
/** A range such as "69-72" or a date goes on in the next line. "-12-" is the number of a page. */
const BREAKS_A_RANGE = /^[^-–].*\d[-–]\n\d/
const STARTS_A_CLAUSE = new RegExp(
  String.raw`^(${NAMED_CLAUSE}|[(（]?(\d+(\.\d+)*|${CHINESE_ORDINAL}|[a-z])${AFTER_NUMBER}|\d+(\.\d+)+|[${BULLETS}])`,
)

/** Splits lines that follow each other from top to bottom into paragraphs. */
export function splitParagraphs(flow: readonly Placed[]): Placed[][] {
  const [, , rightEdge] = boxAround(flow)
  const leading = (upper: Placed, lower: Placed) => centerY(lower.box) - centerY(upper.box)
  const usualLeading = median(flow.slice(1).map((item, index) => leading(flow[index], item)))

  const hasRoom = (upper: Placed, lower: Placed) => leavesRoom(upper, lower, rightEdge, SPARE_ROOM)
  /** Whether the sentence of a line goes on in the next one, which begins further out. */
  const hasIndent = (item: Placed) => {
    const next = flow[flow.indexOf(item) + 1]
    const indent = next && (item.box[0] - next.box[0]) / item.line.fontSize
    return indent > INDENT && indent <= DEEPEST_INDENT && !SENTENCE_END.test(textOf(item)) && !hasRoom(item, next)
  }

  return splitBefore(flow, (item, paragraph) => {
    const before = paragraph[paragraph.length - 1]
    const em = Math.max(before.line.fontSize, item.line.fontSize)
    if (Math.abs(before.line.fontSize - item.line.fontSize) > SIZE_CHANGE * em) return true
    if (leading(before, item) > Math.min(LEADING_FACTOR * Math.max(usualLeading, em), MAX_LEADING * em)) return true
    if (BREAKS_A_RANGE.test(`${textOf(before)}\n${textOf(item)}`)) return false
    if (hasRoom(before, item)) return true
    if (ENDS_AN_ENTRY.test(textOf(before))) return true

    // The second line may stand in or out (first-line and hanging indents); from then on the edge is fixed.
    const indent = (item.box[0] - before.box[0]) / em
    if (Math.abs(indent) > (paragraph.length > 1 ? INDENT : DEEPEST_INDENT)) return true
    const isSpaced = leading(before, item) > LEADING_FACTOR_AT_END * usualLeading
    const startsClause = STARTS_A_CLAUSE.test(textOf(item))
    if (!SENTENCE_END.test(textOf(before))) return isSpaced && startsClause
    // paragraphs of one line that fill it: the next one begins below them
    return isSpaced || indent > INDENT || startsClause || (Math.abs(indent) < ALIGNED && hasIndent(item))
  })
}
