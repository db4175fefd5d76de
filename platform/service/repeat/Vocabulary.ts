import { SOFT_HYPHEN, type Token } from '../documents/Token'
import { tokenizeNode } from '../documents/tokenize'

const HAS_CONTENT = /[\p{L}\p{N}]/u
const NO_CODE = -1

/** Numbers the words of one project, so that its documents are compared as lists of integers. */
export class Vocabulary {
  readonly #codes = new Map<string, number>()
  /** By the text as it is written, which spares nearly every token the folding. */
  readonly #written = new Map<string, number>()

  /** The same for every letter case and width. None for what does not count: punctuation and pictures. */
  codeOf({ text, hash }: Token): number | undefined {
    if (hash !== undefined) return undefined
    let code = this.#written.get(text)
    if (code === undefined) {
      code = HAS_CONTENT.test(text) ? this.#number(text) : NO_CODE
      this.#written.set(text, code)
    }
    return code === NO_CODE ? undefined : code
  }

  /** The words of a text that the user typed. */
  encode(text: string): number[] {
    return tokenizeNode(0, [{ text }]).flatMap((token) => this.codeOf(token) ?? [])
  }

  #number(text: string): number {
    const folded = text.replaceAll(SOFT_HYPHEN, '').replaceAll('-', '').normalize('NFKC').toLowerCase()
    const code = this.#codes.get(folded) ?? this.#codes.size
    this.#codes.set(folded, code)
    return code
  }
}
