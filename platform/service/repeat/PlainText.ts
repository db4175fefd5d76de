import type { Passage } from '../documents/Passage'
import { isPicture, type Token, textOf } from '../documents/Token'

/** A passage without its pictures, as text for patterns: "\n" where a line ends, "\t" where a cell does. */
export interface PlainText {
  text: string
  /** The tokens that lie within these offsets of `text`. */
  tokensIn(from: number, to: number): Token[]
}

function separator(token: Token, before: Token | undefined): string {
  if (!before) return '\t'
  if (token.chars[0]?.line !== before.chars.at(-1)?.line) return '\n'
  return token.spaceBefore ? ' ' : ''
}

export function toPlainText(passage: Passage): PlainText {
  let text = ''
  const placed: { token: Token; start: number }[] = []
  for (const { tokens } of passage.cells ?? [passage]) {
    const words = tokens.filter((token) => !isPicture(token))
    for (const [place, token] of words.entries()) {
      if (text) text += separator(token, words[place - 1])
      placed.push({ token, start: text.length })
      text += textOf([token])
    }
  }
  return {
    text,
    tokensIn: (from, to) => placed.filter(({ start }) => start >= from && start < to).map(({ token }) => token),
  }
}
