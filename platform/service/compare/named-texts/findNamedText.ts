import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { compact, sortBy } from 'lodash-es'
import { tokenizeLines } from '../../documents/pdf/tokenizeLines'
import type { Token } from '../../documents/Token'
import type { NamedParagraph, NamedText } from '../../documents/WordSection'
import { type HighestNumbers, readParagraph } from './readParagraph'

/** A passage of a header or footer, or a paragraph of one that has changed, as it stands on a page of the print. */
export interface FoundPassage {
  page: number
  lines: LayoutLine[]
  /** Without the page's own numbers. */
  tokens: Token[]
}

/** A paragraph that has none says only the page's number. */
export const hasWords = ({ pieces }: NamedParagraph) => pieces.some(({ text, field }) => !field && /\p{L}/u.test(text))

/**
 * Finds a header or footer that a Word document names among the lines near the edge of a page, which come from the
 * outermost in. Of one that has changed, it finds the paragraphs that have not.
 */
export function findNamedText(
  text: NamedText,
  page: number,
  lines: readonly LayoutLine[],
  highest: HighestNumbers,
): FoundPassage[] {
  const free = new Set(lines)
  let last: LayoutLine | undefined

  function find(paragraph: NamedParagraph) {
    // a number has no order among the words, and a text box may stand anywhere
    const isApart = paragraph.isFloating || !hasWords(paragraph)
    const read = readParagraph(paragraph, [...free], highest, isApart ? undefined : last)
    for (const { line } of read ?? []) free.delete(line)
    if (!isApart) last = read?.at(-1)?.line ?? last
    return read
  }

  // a page's number is its own before a text that ends with one may take it
  const paragraphs = sortBy(
    text.flatMap((passage) => passage.paragraphs),
    hasWords,
  )
  const found = new Map(paragraphs.map((paragraph) => [paragraph, find(paragraph)]))
  return text.flatMap((passage) => {
    const read = passage.paragraphs.map((paragraph) => found.get(paragraph))
    // what has changed may stand between the others
    const parts = read.includes(undefined) ? compact(read).map((own) => [own]) : [compact(read)]
    return parts
      .filter((part) => part.flat().length > 0)
      .map((part) => ({
        page,
        lines: part.flat().map(({ line }) => line),
        tokens: part.flatMap((own) => tokenizeLines(own.map(({ blanked }) => ({ page, line: blanked })))),
      }))
  })
}
