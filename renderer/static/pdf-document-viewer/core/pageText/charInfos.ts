import { isSameLine, type Rect } from '../viewerUtils'

export interface CharInfo {
  index: number
  /** Empty for some characters, such as the one that stands for the end of a line. */
  text: string
  /** In practice none or one. */
  rects: Rect[]
}

export interface EachCharInfo extends CharInfo {
  /** From 1. */
  lineNumber: number
  /** Offset in the text that the list of records spells. */
  charIdx: number
  /** A space that stands for a line break. */
  isBreak: boolean
  isValidChar: boolean
}

/** Distance, in points, that a widened space keeps from its neighbours. */
const SPACE_MARGIN = 1
const SAME_LINE_TOLERANCE = 2

/** Widens the boxes of spaces, in place, to fill the gap between their neighbours on the line. */
export function repairSpaceRect<Info extends CharInfo>(infos: readonly Info[]): Info[] {
  const leavesGap = (left: Rect, right: Rect) =>
    isSameLine(left, right, SAME_LINE_TOLERANCE) && right[0] - left[2] > SPACE_MARGIN

  return infos.map((info, position) => {
    const [first, last] = [info.rects.at(0), info.rects.at(-1)]
    if (info.text !== ' ' || !first || !last) return info
    const before = infos[position - 1]?.rects.at(-1)
    if (before && leavesGap(before, first)) first[0] = before[2] + SPACE_MARGIN
    const next = infos.at(position + 1)
    const after = next?.text === ' ' ? undefined : next?.rects.at(0)
    if (after && leavesGap(last, after)) last[2] = after[0] - SPACE_MARGIN
    return info
  })
}

/** Numbers the lines and gives each character its offset in the text, with one space for every line break. */
export function toEachCharInfos(infos: readonly CharInfo[]): EachCharInfo[] {
  let lineNumber = 1
  let charIdx = 0
  return infos.map(({ index, text: ownText, rects }, position) => {
    const isBreak = isBreakAt(infos, position)
    // Between words that spaces part, the page's own text has a space there too.
    const isRepeated = ownText === ' ' && isBreakAt(infos, position + 1)
    const text = isBreak ? ' ' : isRepeated ? '' : ownText
    const isValidChar = text !== '' && text !== '\n'
    const record = { lineNumber, charIdx, index, text, rects, isBreak, isValidChar }
    if (isValidChar) charIdx++
    if (isBreak) lineNumber++
    return record
  })
}

/** The next character starts a lower line, further left. */
function isBreakAt(infos: readonly CharInfo[], position: number): boolean {
  const [current, next] = infos.slice(position, position + 2)
  const [from, to] = [current?.rects.at(0), next?.rects.at(0)]
  return Boolean(current?.text === '' && from && to && from[3] < to[1] && from[0] > to[2])
}
