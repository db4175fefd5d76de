import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { sortBy } from 'lodash-es'
import { tokenizeLines } from '../../documents/pdf/tokenizeLines'
import type { Token } from '../../documents/Token'
import type { NamedParagraph, NamedText } from '../../documents/WordSection'
import { type PageValues, readParagraph } from './readParagraph'
import { wordingOfLine } from './wordingOf'

/** A passage of a header or footer, as it stands on a page of the print. */
export interface FoundPassage {
  page: number
  lines: LayoutLine[]
  /** Without the page's own numbers. */
  tokens: Token[]
}

/** A paragraph that has none says only the page's number, or its title. Amounts count as words. */
export const hasWords = ({ pieces }: NamedParagraph) =>
  pieces.some(({ text, field }) => !field && /[\p{L}\p{N}]/u.test(text))

/**
 * Finds a header or footer that a Word document names among the lines near the edge of a page, which come from the
 * outermost in. Of one that has changed, it finds the paragraphs that have not.
 */
export function findNamedText(
  text: NamedText,
  page: number,
  lines: readonly LayoutLine[],
  values: PageValues,
): FoundPassage[] {
  const free = new Set(lines)
  let last: LayoutLine | undefined

  function find(paragraph: NamedParagraph) {
    // a page's number has no order among the words, and a text box may stand anywhere
    const isApart = paragraph.isFloating || !hasWords(paragraph)
    // beside an amount, it is the one that counts the pages
    const candidates = isApart ? sortBy([...free], (line) => wordingOfLine(line) !== `${page + 1}`) : [...free]
    const read = readParagraph(paragraph, candidates, values, isApart ? undefined : last) ?? []
    for (const { line } of read) free.delete(line)
    if (!isApart) last = read.at(-1)?.line ?? last
    return read
  }

  // a page's number is its own before a text that ends with one may take it
  const paragraphs = sortBy(
    text.flatMap((passage) => passage.paragraphs),
    hasWords,
  )
  const found = new Map(paragraphs.map((paragraph) => [paragraph, find(paragraph)]))
  const isFound = (paragraph: NamedParagraph) => Boolean(found.get(paragraph)?.length)
  return text.flatMap((passage) => {
    // cells may stand so close to each other that they are read as one line
    const parts = splitBefore(passage.paragraphs, (paragraph, [first]) => isFound(paragraph) || isFound(first))
    const read = parts.map((own) =>
      own.length > 1 ? find({ pieces: own.flatMap(({ pieces }) => pieces) }) : (found.get(own[0]) ?? []),
    )
    const lines = read.flat().map(({ line }) => line)
    const tokens = read.flatMap((own) => tokenizeLines(own.map(({ blanked }) => ({ page, line: blanked }))))
    return lines.length > 0 ? { page, lines, tokens } : []
  })
}
