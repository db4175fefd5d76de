import { SOFT_HYPHEN, type Token } from '../documents/Token'
import { tokenizeNode } from '../documents/tokenize'
import { joinGroupedNumbers } from './joinGroupedNumbers'

const HAS_CONTENT = /[\p{L}\p{N}]/u
const NO_CODE = -1
const NOT_SEEN = -2

/** Numbers the words of one project, so that its documents are compared as lists of integers. */
export class Vocabulary {
  readonly #codes = new Map<string, number>()
  /** The words' numbers by the text as it is written, which spares nearly every token the folding. */
  readonly #written = new Map<string, number>()
  /** The numbers of single characters, by code unit. Nearly all words in Chinese are one, and a map is slower. */
  readonly #signs = new Int32Array(2 ** 16).fill(NOT_SEEN)

  /** A word's number, the same for every letter case and width. Punctuation and pictures don't count and have none. */
  codeOf({ text, hash }: Token): number | undefined {
    if (hash !== undefined) return undefined
    const isSign = text.length === 1
    let code = isSign ? this.#signs[text.charCodeAt(0)] : (this.#written.get(text) ?? NOT_SEEN)
    if (code === NOT_SEEN) {
      code = HAS_CONTENT.test(text) ? this.#number(text) : NO_CODE
      if (isSign) this.#signs[text.charCodeAt(0)] = code
      else this.#written.set(text, code)
    }
    return code === NO_CODE ? undefined : code
  }

  /** The words of a text that the user typed. */
  encode(text: string): number[] {
    return joinGroupedNumbers({ tokens: tokenizeNode(0, [{ text }]) }).tokens.flatMap(
      (token) => this.codeOf(token) ?? [],
    )
  }

  /**
   * What a long number counts for. Its digits are its own, since accounts at one bank begin alike, and those of a credit
   * code are the `whole` code's, since the codes of all companies in a city do.
   */
  digitsOf({ text }: Token, whole = text): number[] {
    return Array.from(text.replace(/[- ]/g, ''), (_, place) => this.#number(`${whole}#${place}`))
  }

  #number(text: string): number {
    const folded = text.replaceAll(SOFT_HYPHEN, '').replace(/[- ]/g, '').normalize('NFKC').toLowerCase()
    const code = this.#codes.get(folded) ?? this.#codes.size
    this.#codes.set(folded, code)
    return code
  }
}
