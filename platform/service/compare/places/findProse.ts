import type { Passage } from '../../documents/Passage'
import type { Token } from '../../documents/Token'

/** In words: running text is longer than most entries of a table or a form. */
const SHORTEST = 12
/** In words: a line of it has so many. */
const LINE = 4
/** In em: wider than the gaps of a justified line. */
const WIDEST_GAP = 1.5

/** The words of running text. It may be broken anywhere, so that none of them has a place of its own. */
export function findProse(passages: readonly Passage[]): Set<Token> {
  const isProse = (tokens: readonly Token[], numbering: number) => {
    const lines = new Set(tokens.map(({ chars }) => chars[0]?.line)).size
    return (
      lines > 1 &&
      tokens.length >= Math.max(SHORTEST, LINE * lines) &&
      tokens.every((token, index) => {
        const [end, start] = [tokens[index - 1]?.chars.at(-1), token.chars.at(0)]
        // a number may hang before it
        const isOneLine = index > Math.max(1, numbering) && end && end.line === start?.line
        return !isOneLine || start.box[0] - end.box[2] < WIDEST_GAP * start.line.fontSize
      })
    )
  }
  return new Set(
    passages.flatMap(({ cells, tokens, numbering }) =>
      (cells ?? [{ tokens }]).flatMap((text) => (isProse(text.tokens, cells ? 0 : numbering) ? text.tokens : [])),
    ),
  )
}
