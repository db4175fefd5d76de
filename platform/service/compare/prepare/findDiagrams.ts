import { map, maxBy, sumBy, uniq } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import type { Token } from '../../documents/Token'
import { FEWEST, findOrigins, type PlacedDiagram, plainText, type ShapeText, TOLERANCE } from './findOrigins'
import type { Origin } from './fitDiagram'

const textsOf = (passages: readonly Passage[]): ShapeText[] =>
  uniq(map(passages, 'place.box')).map((box) => {
    const paragraphs = passages.filter(({ place }) => place?.box === box).map(({ tokens }) => plainText(tokens))
    return { box, paragraphs, text: paragraphs.join('') }
  })

/**
 * Finds the diagrams of some texts in a print. They have no other text between them, and each is tied to the next
 * paragraph: so they stand below each other or on the next page, and count from the same edge. No two have the same words.
 */
export function findDiagrams(
  passages: readonly Passage[],
  words: readonly Token[],
  drawn: readonly Token[],
): PlacedDiagram[] {
  const diagrams = uniq(passages.flatMap(({ place }) => place?.diagram ?? [])).map((diagram) => {
    const texts = textsOf(passages.filter(({ place }) => place?.diagram === diagram))
    return { diagram, texts, origins: findOrigins(diagram, texts, words, drawn) }
  })
  const chains = diagrams
    .flatMap(({ origins }) => map(origins, 'origin'))
    .map((first) => {
      let last = { ...first, y: -Infinity }
      const taken = new Set<Token>()
      return diagrams.flatMap(({ diagram, texts, origins }): PlacedDiagram[] => {
        const isBelow = ({ page, y }: Origin) => (page === last.page ? y > last.y - TOLERANCE : page === last.page + 1)
        const isInLine = ({ x }: Origin) => diagram.isCentered || Math.abs(x - first.x) < TOLERANCE
        const found = origins.find(
          ({ origin, words: own }) => isBelow(origin) && isInLine(origin) && !own.some((word) => taken.has(word)),
        )
        if (!found) return []
        for (const word of found.words) taken.add(word)
        last = found.origin
        return [{ diagram, texts, origin: last }]
      })
    })
  const countTexts = (chain: readonly PlacedDiagram[]) => sumBy(chain, 'texts.length')
  return (
    maxBy(
      chains.filter((chain) => countTexts(chain) >= FEWEST),
      countTexts,
    ) ?? []
  )
}
