import type { IndexPair } from '@engine/commands/results'
import type { PageTextQueries } from '@viewer/core/pageText/PageTextQueries'
import { Paragraph } from './Paragraph'

/** `range` holds the page's character indexes of one block of text. */
export async function readParagraph(page: PageTextQueries, range: Readonly<IndexPair>): Promise<Paragraph> {
  // The character right before a paragraph is the line feed of the last one.
  const indexBefore = range[0] - 2
  const [infos, rectsBefore] = await Promise.all([
    page.getEachCharInfo(range, true),
    indexBefore < 0 ? [] : page.getRangeRects(indexBefore, 1),
  ])
  const [x1, y1, x2, y2] = page.view
  return new Paragraph(infos, { width: x2 - x1, height: y2 - y1, rotation: page.rotate }, rectsBefore.at(0))
}
