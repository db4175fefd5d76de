import { uniq } from 'lodash-es'
import type { Passage } from '../documents/Passage'
import { depthOf, SAME_PLACE } from '../documents/pdf/findHeaders'
import { type ReadDocument, RUNNING_ZONES, type RunningZone } from '../documents/ReadDocument'
import { keyOf, type Token } from '../documents/Token'

const withoutPageNumber = (tokens: Token[]) => tokens.filter(({ text }) => !/^-?1(\/1)?$/.test(text))
const contentOf = (tokens: Token[]) => withoutPageNumber(tokens).map(keyOf).join('')

/** How far from their edge a PDF's headers or footers stand. */
const depthsOf = ({ pages, runningLines }: ReadDocument, zone: RunningZone) =>
  pages.flatMap((page) =>
    page.blocks
      .flatMap(({ lines }) => lines)
      .filter((line) => runningLines?.get(line) === zone && !line.isSlanted)
      .map((line) => depthOf(line, zone, page)),
  )

/**
 * On a single page nothing recurs. Its header and footer are what stands in the place of the other document's, or
 * begins or ends the page with the same words.
 */
export function adoptRunningTexts(document: ReadDocument, other: ReadDocument): ReadDocument {
  if (document.pages.length !== 1) return document
  const adopted = { ...document, body: [...document.body] }
  for (const zone of RUNNING_ZONES) {
    const depths = depthsOf(other, zone)
    const contents = uniq(other[zone].map(({ tokens }) => contentOf(tokens)))
    // a 1 that the other's running text has too is no page number
    const exact = new Set(other[zone].map(({ tokens }) => tokens.map(keyOf).join('')))
    const isInPlace = ({ chars: [{ line }] }: Token) =>
      depths.some((depth) => Math.abs(depth - depthOf(line, zone, document.pages[0])) <= SAME_PLACE)
    const found: Passage[] = []
    const [end, next] = zone === 'page_header' ? [0, 1] : [-1, -2]
    const isAt = (body: Passage[], place: number, content: string) =>
      contentOf(body.at(place)?.tokens ?? []) === content
    for (let passage = adopted.body.at(end); passage && !passage.cells; passage = adopted.body.at(end)) {
      // the title below a header often repeats it, and is text in both
      const content = contentOf(passage.tokens)
      if (isAt(other.body, end, content) && !isAt(adopted.body, next, content)) break
      const same = contents.indexOf(content)
      if (same < 0 && !passage.tokens.every(isInPlace)) break
      if (same >= 0) contents.splice(same, 1)
      adopted.body.splice(end, 1)
      const tokens = exact.has(passage.tokens.map(keyOf).join('')) ? passage.tokens : withoutPageNumber(passage.tokens)
      if (tokens.length > 0) found.push({ kind: 'paragraph', numbering: 0, tokens })
    }
    adopted[zone] = end === 0 ? found : found.reverse()
  }
  return adopted
}
