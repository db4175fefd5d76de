import { toReadingFrame } from './boxes'
import type { LayoutChar } from './PageLayout'
import { isUnspaced } from './scripts'
import type { Placed } from './whiteSpace'

/** In em. */
const WORD_SPACE = 0.3

/** The dots from a title to its page are no part of a word, which would be as wide as the line. */
const isLeader = (chars: readonly LayoutChar[]) => chars.length === 4 && chars.every(({ text }) => /[.…·]/.test(text))

export function firstWordWidth({ line, box }: Placed): number {
  const { chars } = line
  const last = chars.find(({ text }, at) => text === ' ' || isUnspaced(text) || isLeader(chars.slice(at, at + 4)))
  return (last ? toReadingFrame(last.box, last.direction) : box)[2] - box[0]
}

/**
 * Whether a line ends so far before its column does that the first word of the next one would have fitted in, had the
 * text gone on. `spare` is the room beside that word, in em.
 */
export function leavesRoom(line: Placed, next: Placed, columnEnd: number, spare = WORD_SPACE): boolean {
  const em = Math.max(line.line.fontSize, next.line.fontSize)
  return columnEnd - line.box[2] > firstWordWidth(next) + spare * em
}
