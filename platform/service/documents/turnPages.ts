import type { Box, Direction, LayoutLine, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { usualDirection } from '@platform/pdf-engine/layout/usualDirection'
import type { Passage } from './Passage'

/** A box of a page of this size, after the page has been turned clockwise by `turns` quarters. */
export function turnBox(box: Box, turns: number, width: number, height: number): Box {
  if (turns % 4 === 0) return box
  const [left, top, right, bottom] = box
  return turnBox([height - bottom, left, height - top, right], turns - 1, height, width)
}

/** A page, with all that stands on it, in any of the four frames that it can be turned to. */
export interface TurnedPage extends PageLayout {
  /** Quarters, clockwise, from the unrotated page. */
  turns: number
}

/** To the frame in which people see the page and the client draws its marks. */
export const turnsToShown = ({ rotation }: Pick<PageLayout, 'rotation'>) => rotation / 90

/** To the frame in which most of the page's text is upright. Tables, columns and headers are looked for there. */
export function turnsToUpright({ blocks, rotation }: PageLayout): number {
  const lines = blocks.flatMap((block) => block.lines).filter(({ isSlanted }) => !isSlanted)
  return lines.length > 0 ? 4 - usualDirection(lines) : turnsToShown({ rotation })
}

const DIRECTIONS: readonly Direction[] = [0, 1, 2, 3]

/**
 * Turns pages into another frame. What was read from them shares their lines and boxes, so these change in place;
 * `passages` may have some of their own.
 */
export function turnPages(
  pages: readonly TurnedPage[],
  turnsTo: (page: PageLayout) => number,
  passages: readonly Passage[] = [],
): void {
  const sheets = pages.map((page) => {
    const turns = (turnsTo(page) - page.turns) & 3
    if (turns === 0) return undefined
    const lines = page.blocks.flatMap((block) => block.lines)
    const texts = new Set<Pick<LayoutLine, 'box' | 'direction'>>([...lines, ...lines.flatMap(({ chars }) => chars)])
    const boxes = new Set([...page.rules, ...[...page.blocks, ...page.pictures].map(({ box }) => box)])
    return { page, turns, texts, boxes }
  })
  if (sheets.every((sheet) => sheet === undefined)) return

  for (const { tokens, cells = [] } of passages) {
    for (const { frame } of cells) if (frame) sheets[frame.page]?.boxes.add(frame.box)
    for (const { page, box, line } of tokens.flatMap(({ chars }) => chars)) {
      sheets[page]?.boxes.add(box)
      sheets[page]?.texts.add(line)
    }
  }
  for (const { page, turns, texts, boxes } of sheets.filter((sheet) => sheet !== undefined)) {
    const { width, height } = page
    for (const text of texts) {
      boxes.add(text.box)
      text.direction = DIRECTIONS[(text.direction + turns) & 3]
    }
    for (const box of boxes) Object.assign(box, turnBox(box, turns, width, height))
    if (turns % 2) Object.assign(page, { width: height, height: width })
    page.turns = (page.turns + turns) & 3
  }
}
