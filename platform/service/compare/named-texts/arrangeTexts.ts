import { place, sortByRows, splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { inRange, sortBy, uniq } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { isPicture, type Token } from '../../documents/Token'

const lineOf = ({ chars }: Token) => chars[0].line

/**
 * The headers or the footers of one page. What the Word document does not name stands among them as on the page, also
 * between the lines of one passage: their order may be what has changed.
 */
export function arrangeTexts(named: readonly Passage[] = [], others: readonly Passage[] = []): readonly Passage[] {
  if (others.length === 0) return named
  const lines = uniq([...named, ...others].flatMap(({ tokens }) => tokens.map(lineOf)))
  const rankOf = new Map(sortByRows(lines.map(place)).map(({ line }, rank) => [line, rank]))
  const rank = (token: Token) => rankOf.get(lineOf(token)) ?? 0
  // a picture may reach over many lines
  const between = others.flatMap(({ tokens: [token] }) => (isPicture(token) ? [] : rank(token)))
  const parts = named.flatMap((passage) =>
    splitBefore(passage.tokens, (token, sofar) => {
      const ranks = [rank(token), rank(sofar[sofar.length - 1])]
      return between.some((other) => inRange(other, Math.min(...ranks), Math.max(...ranks)))
    }).map((tokens): Passage => ({ ...passage, tokens })),
  )
  return sortBy([...parts, ...others], ({ tokens: [token] }) => rank(token))
}
