import { toReadingFrame } from './boxes'
import { isUnspaced } from './scripts'
import type { Placed } from './whiteSpace'

/** In em. */
const WORD_SPACE = 0.3

export function firstWordWidth({ line, box }: Placed): number {
  const last = line.chars.find(({ text }) => text === ' ' || isUnspaced(text))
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
