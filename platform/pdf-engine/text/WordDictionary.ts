import { isUnspaced } from '../layout/scripts'

const MAX_WORD_LENGTH = 20

/** Letters and digits of the scripts that mark their words with spaces. */
export const isWordLetter = (char: string) => /[\p{L}\p{N}\p{M}]/u.test(char) && !isUnspaced(char)

/** Finds the words of Chinese text by the longest match from the left. */
export class WordDictionary {
  readonly #words: Set<string>

  /** Each line begins with a word; what follows it on the line is ignored. */
  constructor(list: string) {
    this.#words = new Set(list.match(/^\S+/gm))
  }

  /** The position after each word. A run of letters and digits is one word, and so is any unknown character. */
  wordEnds(chars: readonly string[]): number[] {
    const ends: number[] = []
    for (let start = 0; start < chars.length; start = ends[ends.length - 1]) ends.push(this.#wordEnd(chars, start))
    return ends
  }

  /** The words without the white space between them. */
  segment(text: string): string[] {
    const chars = [...text]
    return this.wordEnds(chars)
      .map((end, index, ends) => chars.slice(ends[index - 1] ?? 0, end).join(''))
      .filter((word) => word.trim())
  }

  #wordEnd(chars: readonly string[], start: number): number {
    let end = start + 1
    if (isWordLetter(chars[start])) {
      while (end < chars.length && isWordLetter(chars[end])) end++
      return end
    }
    let candidate = chars[start]
    for (let index = end; index < Math.min(chars.length, start + MAX_WORD_LENGTH); index++) {
      candidate += chars[index]
      if (this.#words.has(candidate)) end = index + 1
    }
    return end
  }
}
