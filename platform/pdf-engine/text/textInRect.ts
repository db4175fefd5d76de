/*
 * Gathers the characters whose centres lie in a rectangle, line after line across the blocks.
 */
import { holdsCenter } from '../layout/boxes'
import type { Box, LayoutBlock } from '../layout/PageLayout'
import { wrapsAtSpace } from './TextModel'

/** The text inside a rectangle, in one line. */
export function textInRect(blocks: readonly LayoutBlock[], rect: Box): string {
  const text: string[] = []
  for (const { chars } of blocks.flatMap(({ lines }) => lines)) {
    const inside = chars.filter(({ box }) => holdsCenter(rect, box)).map((char) => char.text)
    const last = text.at(-1)
    // `last` may come from several lines back, as a line with nothing inside adds nothing.
    if (last && inside.length && wrapsAtSpace(last, inside[0])) text.push(' ')
    text.push(...inside)
  }
  return text.join('')
}
