import type { IndexPair } from '@engine/commands/results'
import type { PageElement } from '@viewer/core/pageText/groupElementsByPage'
import type { PageTextQueries } from '@viewer/core/pageText/PageTextQueries'
import { getRectCenter, type Point, type Rect } from '@viewer/core/viewerUtils'

export interface ExtendedSentence {
  indexes: IndexPair
  /** The sentence reaches the start, or the end, of the paragraph's text on this page, and may go on beyond it. */
  beforeFull: boolean
  afterFull: boolean
}

/**
 * The characters of the block with this outline. It looks as far as the block reaches: a short text may stand anywhere
 * in a wide cell, and the last line of a paragraph seldom reaches its corner.
 */
export function findBlockRange(page: PageTextQueries, outline: Readonly<Rect>): Promise<IndexPair> {
  const [x, y] = getRectCenter(outline)
  return page.getElementBlockIndexesByPoint(x, y, x - outline[0], y - outline[1])
}

/**
 * Continues a sentence into the neighbouring columns of its page. `parts` tells how many parts of the same paragraph
 * stand before and after the one that holds it.
 */
export async function extendSentenceAcrossBlocks(
  page: PageTextQueries,
  [start, end]: Readonly<IndexPair>,
  parts: { before: number; after: number },
): Promise<ExtendedSentence> {
  const [blockStart, blockEnd] = await page.getElementBlockCharRange(start)
  let beforeFull = start === blockStart
  let afterFull = end === blockEnd
  const isOneSentence = async (from: number, to: number) =>
    from >= 0 && to > from && (await page.getSentenceCountByIndexes(from, to)) === 1

  for (let part = 0; part < parts.before; part++) {
    const [from] = await page.getSentenceCharRange(start - 1)
    const [partStart] = await page.getElementBlockCharRange(start - 1)
    const joins = await isOneSentence(from, end)
    if (joins) start = from
    if (joins && from === partStart) continue
    beforeFull = false
    break
  }
  for (let part = 0; part < parts.after; part++) {
    const [, to] = await page.getSentenceCharRange(end + 1)
    const [, partEnd] = await page.getElementBlockCharRange(end + 1)
    const joins = await isOneSentence(start, to)
    if (joins) end = to
    if (joins && to === partEnd) continue
    afterFull = false
    break
  }
  return { indexes: [start, end], beforeFull, afterFull }
}

/**
 * The part of a sentence on another page, and the sentence's `text` with it; null when the sentence does not go on
 * there. `parts` are the paragraph's parts on that page, the nearest first.
 */
export async function findSentenceContinuation(
  page: PageTextQueries,
  [nearest, ...further]: readonly PageElement[],
  sentenceSoFar: string,
  backwards: boolean,
): Promise<(ExtendedSentence & { point: Point; text: string }) | null> {
  const paragraph = (await page.getParagraphInfos()).find(({ index }) => index === nearest.index)
  if (!paragraph) return null
  const [partStart, partEnd] = await findBlockRange(page, paragraph.outline)
  if (partStart < 0) return null

  const range = await page.getSentenceCharRange(backwards ? partEnd - 1 : partStart)
  const piece = await page.getRangeText(range[0], range[1] - range[0])
  const text = backwards ? piece + sentenceSoFar : sentenceSoFar + piece
  if ((await page.selectTextService.getSentenceCountInText(text)) !== 1) return null
  const parts = backwards ? { before: further.length, after: 0 } : { before: 0, after: further.length }
  return { ...(await extendSentenceAcrossBlocks(page, range, parts)), point: getRectCenter(paragraph.outline), text }
}
