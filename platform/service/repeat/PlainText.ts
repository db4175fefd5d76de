import type { Passage } from '../documents/Passage'
import { isPicture, SOFT_HYPHEN, type Token } from '../documents/Token'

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
  const placed: Token[] = []
  /** Where each token begins in `text`. */
  const starts: number[] = []
  for (const { tokens } of passage.cells ?? [passage]) {
    let before: Token | undefined
    for (const token of tokens) {
      if (isPicture(token)) continue
      if (text) text += separator(token, before)
      placed.push(token)
      starts.push(text.length)
      text += token.text.replaceAll(SOFT_HYPHEN, '')
      before = token
    }
  }
  return { text, tokensIn: (from, to) => placed.filter((_, index) => starts[index] >= from && starts[index] < to) }
}
