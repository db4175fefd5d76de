import { sortBy, uniq } from 'lodash-es'
import type { Passage } from '../documents/Passage'
import { depthOf, SAME_PLACE } from '../documents/pdf/findHeaders'
import { type ReadDocument, RUNNING_ZONES, type RunningZone } from '../documents/ReadDocument'
import { keyOf, type Token } from '../documents/Token'
import { isPageSign } from './isPageSign'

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

/** A passage as a running text, without its page number. A 1 that the other document's has too is none. */
function asRunningText({ tokens }: Passage, others: readonly Passage[]): Passage[] {
  const wordingOf = (own: Token[]) => own.map(keyOf).join('')
  const isExact = others.some((other) => wordingOf(other.tokens) === wordingOf(tokens))
  const own = isExact ? tokens : withoutPageNumber(tokens)
  return own.length > 0 ? [{ kind: 'paragraph', numbering: 0, tokens: own }] : []
}

/** How far from their edge a PDF's headers or footers stand. */
const depthsOf = ({ pages, runningLines }: ReadDocument, zone: RunningZone) =>
  pages.flatMap((page) =>
    page.blocks
      .flatMap(({ lines }) => lines)
      .filter((line) => runningLines?.get(line) === zone && !line.isSlanted)
      .map((line) => depthOf(line, zone, page)),
  )

/**
 * A Word document names its headers and footers, those of the first page too, which do not recur in its print. There
 * they are what stands near the page's edge with the same words, and once more often than in the Word document's text.
 */
function adoptNamed(document: ReadDocument, word: ReadDocument): ReadDocument {
  const adopted = { ...document }
  const countIn = (body: Passage[], content: string) =>
    body.filter(({ tokens }) => wordsWithoutNumber(tokens) === content).length
  for (const zone of RUNNING_ZONES) {
    for (const content of uniq(word[zone].map(({ tokens }) => wordsWithoutNumber(tokens)))) {
      const isNamed = ({ cells, tokens: [first], tokens }: Passage) => {
        if (cells || !first || wordsWithoutNumber(tokens) !== content) return false
        const [{ page, line }] = first.chars
        return depthOf(line, zone, document.pages[page]) < NEAR_EDGE * document.pages[page].height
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

/**
 * On a single page nothing recurs. Its header and footer are what stands in the place of the other document's, or
 * begins or ends the page with the same words.
 */
export function adoptRunningTexts(document: ReadDocument, other: ReadDocument): ReadDocument {
  if (document.pages.length > 1 && other.pages.length === 0) return adoptNamed(document, other)
  if (document.pages.length !== 1) return document
  const adopted = { ...document, body: [...document.body] }
  for (const zone of RUNNING_ZONES) {
    const depths = depthsOf(other, zone)
    const contents = uniq(other[zone].map(({ tokens }) => wordsWithoutNumber(tokens)))
    const isInPlace = ({ chars: [{ line }] }: Token) =>
      depths.some((depth) => Math.abs(depth - depthOf(line, zone, document.pages[0])) <= SAME_PLACE)
    const isOwnNumber = ({ chars: [{ line }] }: Token) =>
      other.pages.length === 0 && depthOf(line, zone, document.pages[0]) < IN_MARGIN * document.pages[0].height
    const found: Passage[] = []
    const [end, next] = zone === 'page_header' ? [0, 1] : [-1, -2]
    const isAt = (body: Passage[], place: number, content: string) =>
      wordsWithoutNumber(body.at(place)?.tokens ?? []) === content
    for (let passage = adopted.body.at(end); passage && !passage.cells; passage = adopted.body.at(end)) {
      // the title below a header often repeats it, and is text in both
      const content = wordsWithoutNumber(passage.tokens)
      if (isAt(other.body, end, content) && !isAt(adopted.body, next, content)) break
      const same = contents.indexOf(content)
      if (same < 0 && !passage.tokens.every(isInPlace) && !(content === '' && passage.tokens.every(isOwnNumber))) break
      if (same >= 0) contents.splice(same, 1)
      adopted.body.splice(end, 1)
      found.push(...asRunningText(passage, other[zone]))
    }
    adopted[zone] = end === 0 ? found : found.reverse()
  }
  return adopted
}
