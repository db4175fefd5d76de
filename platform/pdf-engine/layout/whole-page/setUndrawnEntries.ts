import { heightOf, holdsCenter, toPageFrame, toReadingFrame } from '../boxes'
import { toLine } from '../buildLines'
import type { Direction, LayoutBlock, LayoutChar, LayoutLine } from '../PageLayout'
import { isUnspaced } from '../scripts'
import { type Entry, TICKED } from './flattenEntries'

/** In points. */
const FONT_SIZE = 10

/** An entry without what a field's format may add or drop: gaps, separators of thousands. */
const essence = (text: string) => text.replace(/[\s,，]/g, '')

/**
 * The lines of each entry whose value the page does not show: a field filled by a program has no appearance, or an old
 * one, and another reader draws it from the value. `turns` is the page's own rotation in quarters.
 */
export function setUndrawnEntries(
  entries: readonly Entry[],
  blocks: readonly LayoutBlock[],
  turns: number,
): LayoutLine[][] {
  const lines = blocks.flatMap((block) => block.lines)
  const direction = ([0, 3, 2, 1] as const)[turns & 3]
  return entries
    .filter(({ box, value }) => {
      if (!essence(value)) return false
      const drawn = lines.flatMap(({ chars }) => chars.filter((char) => holdsCenter(box, char.box)))
      return !essence(drawn.map(({ text }) => text).join('')).includes(essence(value))
    })
    .map((entry) => setEntry(entry, direction))
}

/** The characters' widths are guessed, and squeezed where the box is too small for them. */
function setEntry({ box, value }: Entry, direction: Direction): LayoutLine[] {
  const frame = toReadingFrame(box, direction)
  const [left, top, right] = frame
  const texts = value.split(/[\r\n]+/).flatMap((text) => (text.trim() ? [[...text.trim().replace(/\s+/g, ' ')]] : []))
  const fontSize = Math.max(1, Math.min(FONT_SIZE, heightOf(frame) / texts.length))
  const firstTop = texts.length > 1 ? top : top + (heightOf(frame) - fontSize) / 2
  return texts.map((line, row) => {
    const widths = line.map((text) => (isUnspaced(text) || text === TICKED ? fontSize : fontSize * 0.55))
    const scale = Math.min(1, (right - left) / widths.reduce((sum, width) => sum + width))
    const y = firstTop + row * fontSize
    let x = left
    const chars = line.map((text, index): LayoutChar => {
      const from = x
      x += widths[index] * scale
      return { text, box: toPageFrame([from, y, x, y + fontSize], direction), fontSize, direction, source: -1 }
    })
    return toLine(chars)
  })
}
