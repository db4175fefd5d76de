import { centerX, centerY } from '@platform/pdf-engine/layout/boxes'
import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { sortBy } from 'lodash-es'
import { tokenizeLines } from '../../documents/pdf/tokenizeLines'
import type { Token } from '../../documents/Token'
import type { NamedParagraph, NamedText } from '../../documents/WordSection'
import { type PageNumbers, type Spelling, spellParagraph } from './spellParagraph'
import { wordingOfChar, wordingOfLine } from './wordingOf'

/** A passage of a header or footer, as it stands on a page of the print. */
export interface FoundPassage {
  page: number
  lines: LayoutLine[]
  wording: string
  /** Without the page's own numbers. */
  tokens: Token[]
}

/** A paragraph that has none says only the page's number. */
export const hasWords = ({ pieces }: NamedParagraph) => pieces.some(({ text, field }) => !field && /\p{L}/u.test(text))

/** Whether a line may be read after another: it stands on the right of that, or below. */
const comesBehind = ({ box }: LayoutLine, last: LayoutLine) => centerX(box) > last.box[2] || centerY(box) > last.box[3]

const distanceBetween = ({ box }: LayoutLine, last: LayoutLine) =>
  Math.hypot(box[0] - last.box[0], box[1] - last.box[3])

/** The lines that say just this, one after the other. Where several say the next words, the nearest goes on. */
function readOff(wording: string, lines: readonly LayoutLine[], last?: LayoutLine): LayoutLine[] | undefined {
  if (wording === '') return []
  const next = lines.filter((line) => wordingOfLine(line) !== '' && wording.startsWith(wordingOfLine(line)))
  const following = last ? next.filter((line) => comesBehind(line, last)) : next
  for (const line of last ? sortBy(following, (line) => distanceBetween(line, last)) : following) {
    const others = lines.filter((other) => other !== line)
    const rest = readOff(wording.slice(wordingOfLine(line).length), others, line)
    if (rest) return [line, ...rest]
  }
}

/** The lines with blanks in place of the page's own numbers. */
function blankNumbers(lines: readonly LayoutLine[], { numbers }: Spelling): LayoutLine[] {
  let reached = 0
  return lines.map((line) => ({
    ...line,
    chars: line.chars.map((char) => {
      const at = reached
      reached += wordingOfChar(char).length
      return numbers.some(([from, to]) => at >= from && at < to) ? { ...char, text: ' ' } : char
    }),
  }))
}

/**
 * Finds a header or footer that a Word document names among the lines near the edge of a page, which come from the
 * outermost in. Of one that has changed, it finds the paragraphs that have not.
 */
export function findNamedText(
  text: NamedText,
  page: number,
  lines: readonly LayoutLine[],
  printed: PageNumbers,
): FoundPassage[] {
  const free = new Set(lines)
  let last: LayoutLine | undefined

  function find(paragraph: NamedParagraph): Omit<FoundPassage, 'page'>[] {
    for (const spelling of spellParagraph(paragraph, printed)) {
      const { wording } = spelling
      // a number has no order among the words, and a text box may stand anywhere
      const isApart = paragraph.isFloating || !/\p{L}/u.test(wording)
      const own = readOff(wording, [...free], isApart ? undefined : last)
      if (!own?.length) continue
      for (const line of own) free.delete(line)
      if (!isApart) last = own.at(-1)
      const tokens = tokenizeLines(blankNumbers(own, spelling).map((line) => ({ page, line })))
      return [{ lines: own, wording, tokens }]
    }
    return []
  }

  // a page's number is its own before a text that ends with one may take it
  const paragraphs = sortBy(
    text.flatMap((passage) => passage.paragraphs),
    hasWords,
  )
  const all = new Map(paragraphs.map((paragraph) => [paragraph, find(paragraph)]))
  return text.flatMap((passage) => {
    const found = passage.paragraphs.flatMap((paragraph) => all.get(paragraph) ?? [])
    if (found.length === 0) return []
    return {
      page,
      lines: found.flatMap((own) => own.lines),
      wording: found.map((own) => own.wording).join(''),
      tokens: found.flatMap((own) => own.tokens),
    }
  })
}
