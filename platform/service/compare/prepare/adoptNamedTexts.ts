import { sortBy, uniq } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { depthOf } from '../../documents/pdf/findHeaders'
import { type ReadDocument, RUNNING_ZONES } from '../../documents/ReadDocument'
import { keyOf, type Token } from '../../documents/Token'
import { isPageSign } from '../running-texts/isPageSign'

// Shares of a page's height, tuned on A4 and Letter pages.
/** A page's header or footer stands so near its edge. */
const NEAR_EDGE = 0.2
/** So near the edge no text stands: a number alone there is the page's own. */
const IN_MARGIN = 0.1

const withoutPageNumber = (tokens: Token[]) => tokens.filter(({ text }) => !/^-?1(\/1)?$/.test(text))
const wordsWithoutNumber = (tokens: Token[]) =>
  withoutPageNumber(tokens)
    .filter(({ text }) => !isPageSign(text))
    .map(keyOf)
    .join('')

/** A passage as a running text, without its page number. A 1 that the Word document's has too is none. */
function asRunningText({ tokens }: Passage, named: readonly Passage[]): Passage[] {
  const wordingOf = (own: Token[]) => own.map(keyOf).join('')
  const isExact = named.some((text) => wordingOf(text.tokens) === wordingOf(tokens))
  const own = isExact ? tokens : withoutPageNumber(tokens)
  return own.length > 0 ? [{ kind: 'paragraph', numbering: 0, tokens: own }] : []
}

/**
 * A Word document names its headers and footers, also those that do not recur in its print: of the first page, or of the
 * only one. There they are what stands near the page's edge with the same words, and once more often than in the Word
 * document's text.
 */
export function adoptNamedTexts(document: ReadDocument, word: ReadDocument): ReadDocument {
  if (document.pages.length === 0 || word.pages.length > 0) return document
  const adopted = { ...document }
  const countIn = (body: Passage[], content: string) =>
    body.filter(({ tokens }) => wordsWithoutNumber(tokens) === content).length
  for (const zone of RUNNING_ZONES) {
    for (const content of uniq(['', ...word[zone].map(({ tokens }) => wordsWithoutNumber(tokens))])) {
      const isNamed = ({ cells, tokens: [first], tokens }: Passage) => {
        if (cells || !first || wordsWithoutNumber(tokens) !== content) return false
        const [{ page, line }] = first.chars
        return (
          depthOf(line, zone, document.pages[page]) < (content ? NEAR_EDGE : IN_MARGIN) * document.pages[page].height
        )
      }
      const surplus = countIn(adopted.body, content) - countIn(word.body, content)
      const found = adopted.body.filter(isNamed).slice(0, Math.max(0, surplus))
      adopted.body = adopted.body.filter((passage) => !found.includes(passage))
      const texts = [...adopted[zone], ...found.flatMap((passage) => asRunningText(passage, word[zone]))]
      adopted[zone] = sortBy(texts, ({ tokens }) => tokens[0].chars[0].page)
    }
  }
  return adopted
}
