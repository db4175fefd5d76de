import type { Box, Direction, PageLayout } from '@platform/pdf-engine/layout/PageLayout'

/** A box of a page of this size, after the page has been turned clockwise by `turns` quarters. */
export function turnBox(box: Box, turns: number, width: number, height: number): Box {
  if (turns % 4 === 0) return box
  const [left, top, right, bottom] = box
  return turnBox([height - bottom, left, height - top, right], turns - 1, height, width)
}

const DIRECTIONS: Direction[] = [0, 1, 2, 3]

/** The page with its own /Rotate applied: the frame in which people read it and the client draws its marks. */
export function asShown(page: PageLayout): PageLayout {
  const turns = page.rotation / 90
  if (turns === 0) return page
  const [width, height] = turns % 2 ? [page.height, page.width] : [page.width, page.height]
  const turn = ({ box, direction = 0 }: { box: Box; direction?: Direction }) => ({
    box: turnBox(box, turns, page.width, page.height),
    direction: DIRECTIONS[(direction + turns) % 4],
  })
  const blocks = page.blocks.map((block) => ({
    box: turn(block).box,
    lines: block.lines.map((line) => ({
      ...line,
      ...turn(line),
      chars: line.chars.map((char) => ({ ...char, ...turn(char) })),
    })),
  }))
  const rules = page.rules.map((box) => turn({ box }).box)
  const pictures = page.pictures.map((picture) => ({ ...picture, box: turn(picture).box }))
  return { ...page, width, height, rotation: 0, blocks, rules, pictures }
}
