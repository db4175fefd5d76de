import type { CharStyle } from '@engine/commands/results'
import type { TextSelection } from '@viewer/annotations/selection/TextSelection'
import { groupParagraphLines, type ParagraphLine } from './groupParagraphLines'

/** Empty where no style is known. Distances are in points. */
export interface StyleInfo extends Partial<CharStyle> {
  text?: string
  /** The height of the line in which the selection ends. */
  lineSpacing?: number
  /** Absent for the first paragraph of a page, as `afterParagraph` is for the last. */
  beforeParagraph?: number
  afterParagraph?: number
}

/** The style of a selection's last character, and the spacing of the paragraph in which the selection began. */
export async function readStyleInfo(selection: TextSelection, text: string): Promise<StyleInfo> {
  const { pdfPage: page, pageNumber, anchor, from, to } = selection
  // A selection's ends lie between characters: the one at `to` is not selected any more.
  const lastChar = Math.max(from, to - 1)
  const [style, charCount, [start, end]] = await Promise.all([
    page.pdfiumTransport.getCharStyle({ pageIndex: pageNumber - 1, charIndex: lastChar }),
    page.getCharCount(),
    page.getElementBlockCharRange(Math.min(anchor, lastChar)),
  ])
  if (!style) return {}

  const readLinesAt = async (index: number) =>
    groupParagraphLines(index, await page.getEachCharInfo(await page.getElementBlockCharRange(index)))
  const [chars, previous, next] = await Promise.all([
    page.getEachCharInfo([start, end]),
    start > 0 ? readLinesAt(start - 1) : null,
    end < charCount ? readLinesAt(end) : null,
  ])
  const { currentLine, firstLine, lastLine } = groupParagraphLines(lastChar, chars)
  const info: StyleInfo = { ...style, text }
  if (currentLine) info.lineSpacing = currentLine.lineOutline[3] - currentLine.lineOutline[1]
  if (previous?.lastLine && firstLine) info.beforeParagraph = gapBetween(previous.lastLine, firstLine)
  if (next?.firstLine && lastLine) info.afterParagraph = gapBetween(lastLine, next.firstLine)
  return info
}

function gapBetween(upper: ParagraphLine, lower: ParagraphLine): number {
  return lower.lineOutline[1] - upper.lineOutline[3]
}
