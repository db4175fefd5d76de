import { toBlock } from './arrangeLines'
import { areaOf, holdsCenter } from './boxes'
import { toLine } from './buildLines'
import type { Box, LayoutBlock, LayoutChar, LayoutLine } from './PageLayout'
import { place, sortByRows, splitBefore } from './whiteSpace'

/**
 * Deals a page's characters out to given outlines: each goes to the smallest one that holds its centre. The outlines
 * keep their order; text outside all of them keeps its own blocks, behind the outline whose text it followed.
 */
export function regroupBlocks(blocks: readonly LayoutBlock[], outlines: readonly Box[]): LayoutBlock[] {
  const newSlot = () => ({ lines: [] as LayoutLine[], followers: [] as LayoutBlock[] })
  const slots = outlines.map((box) => ({ box, ...newSlot() }))
  const smallestFirst = slots.toSorted((a, b) => areaOf(a.box) - areaOf(b.box))
  const start = newSlot()
  let latest = start

  for (const block of blocks) {
    const leftOver: LayoutLine[] = []
    const flush = () => {
      if (leftOver.length) latest.followers.push(toBlock(leftOver.splice(0)))
    }
    for (const { chars } of block.lines) {
      const dealt = chars.map((char) => ({ char, slot: smallestFirst.find(({ box }) => holdsCenter(box, char.box)) }))
      for (const piece of splitBefore(dealt, ({ slot }, [first]) => slot !== first.slot)) {
        const text = trimmed(piece.map(({ char }) => char))
        const [{ slot }] = piece
        if (!text.length) continue
        if (slot) {
          flush()
          latest = slot
        }
        ;(slot?.lines ?? leftOver).push(toLine(text))
      }
    }
    flush()
  }

  return [start, ...slots].flatMap(({ lines, followers }) =>
    lines.length ? [toBlock(sortByRows(lines.map(place)).map(({ line }) => line)), ...followers] : followers,
  )
}

function trimmed(chars: LayoutChar[]): LayoutChar[] {
  return chars.filter(({ text }, index) => text !== ' ' || (index > 0 && index < chars.length - 1))
}
