import { toPageFrame, toReadingFrame } from './boxes'
import type { Glyph } from './readGlyphs'

/** Dots that lead on, and the number of a page with which the line ends. */
const LEADER = /([.…·]{4,})(\d+$|[ivxl]+$)?/g

/**
 * The dots of a leader may stand far apart, and in all lines below each other. They leave no columns between them: each
 * reaches as far as the next, and those of the contents from the title to the page.
 */
export function closeLeaders(glyphs: readonly Glyph[]): readonly Glyph[] {
  // one character for each glyph, so that their places agree
  const leaders = [
    ...glyphs
      .map(({ text }) => text[0])
      .join('')
      .matchAll(LEADER),
  ]
  if (leaders.length === 0) return glyphs
  const boxes = glyphs.map(({ box, direction }) => toReadingFrame(box, direction))
  const closed = [...glyphs]
  for (const { 1: dots, 2: page, index: start } of leaders) {
    const end = start + dots.length
    for (let at = start; at < end; at++) {
      const [left, top, right, bottom] = boxes[at]
      const from = page && at === start && at > 0 ? Math.min(boxes[at - 1][2], left) : left
      const to = page || at + 1 < end ? Math.max(boxes[at + 1][0], right) : right
      const box = toPageFrame([from, top, to, bottom], glyphs[at].direction)
      closed[at] = { ...glyphs[at], box, preceding: 'nothing' }
    }
  }
  return closed
}
