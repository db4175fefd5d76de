import { partition } from 'lodash-es'
import { type Passage, tokensOf } from '../../documents/Passage'
import type { Token } from '../../documents/Token'
import type { ChangedPair } from '../comparePassages'
import { type Match, SIDES } from './findSharedCells'
import { isBeside } from './Place'
import type { PlacedWord } from './placeWords'

/**
 * The words that a row has lost while a new row has the same, as a price may be, or that came to it from a row that is gone. As the
 * documents were written they seem to have stayed, but what their row has kept stands beside them in one document only. `missing`
 * has the words that only one document has, and `edited` all that stood for nothing when the documents were read.
 */
export function findTaken(
  pairs: readonly ChangedPair[],
  words: readonly PlacedWord[],
  matches: readonly Match[],
  missing: ReadonlySet<Token>,
  edited: ReadonlySet<Token>,
): Token[] {
  const [paired, lonely] = partition(pairs, ({ left, right }) => left.length > 0 && right.length > 0)
  const isNewRow = ({ cells, tokens }: Passage) => cells !== undefined && tokens.some((token) => missing.has(token))
  const ofNewRows = new Set(tokensOf(lonely.flatMap(({ left, right }) => [...left, ...right]).filter(isNewRow)))
  // a Word document states in which row a word stands
  if (ofNewRows.size === 0 || words.some(({ token }) => token.node)) return []
  const places = new Map(words.map((word) => [word.token, word]))
  const counterparts = new Map([...matches, ...matches.map(([left, right]): Match => [right, left])])
  const areBeside = (a: Token, b: Token) => {
    const [one, other] = [places.get(a), places.get(b)]
    return one !== undefined && other !== undefined && isBeside(one, other)
  }
  return paired.flatMap((pair) =>
    SIDES.flatMap((side) => {
      const [gone, kept] = partition(tokensOf(pair[side]), (token) => edited.has(token))
      return gone.filter((token) => {
        const taken = counterparts.get(token)
        if (!taken || !ofNewRows.has(taken)) return false
        return kept.some((word) => {
          const other = counterparts.get(word)
          return other !== undefined && areBeside(token, word) && !areBeside(taken, other)
        })
      })
    }),
  )
}
