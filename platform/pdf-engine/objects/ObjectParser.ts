import { decodeText } from './decodeText'
import {
  KIND,
  objectKey,
  type PdfDictionary,
  type PdfValue,
  pdfArray,
  pdfDictionary,
  pdfName,
  pdfNumber,
  pdfReference,
  pdfString,
} from './PdfValue'

const WHITESPACE = '\0\t\n\f\r '
const DELIMITERS = '()<>[]{}/%'
const ESCAPES: Record<string, number> = { n: 10, r: 13, t: 9, b: 8, f: 12 }

/** Reads PDF syntax as PDFium writes it: no comments, and no escapes in strings but the lettered ones. */
export class ObjectParser {
  constructor(
    private readonly bytes: Uint8Array,
    public position: number,
  ) {}

  /** The next keyword or number. */
  word(): string {
    this.#skipWhitespace()
    return this.#regularCharacters()
  }

  value(): PdfValue {
    if (this.#take('<<')) return this.#dictionary()
    if (this.#take('[')) return this.#array()
    if (this.#take('/')) return pdfName(this.#name())
    if (this.#take('(')) return pdfString(decodeText(this.#literalString()))
    if (this.#take('<')) return pdfString(decodeText(this.#hexString()))

    const word = this.word()
    if (word === 'true' || word === 'false') return { _type: KIND.boolean, data: word === 'true' }
    if (word === 'null') return { _type: KIND.null, data: null }
    const number = Number.parseFloat(word)
    if (Number.isNaN(number)) throw new Error(`No PDF object at byte ${this.position}`)

    const afterNumber = this.position
    if (/^\d+$/.test(this.word()) && this.word() === 'R') return pdfReference(objectKey(number))
    this.position = afterNumber
    return pdfNumber(number)
  }

  #dictionary(): PdfValue {
    const entries: [string, PdfValue][] = []
    while (this.#take('/')) entries.push([this.#name(), this.value()])
    this.#take('>>')
    const data: PdfDictionary = Object.fromEntries(entries)
    return this.#take('stream') ? { _type: KIND.stream, data } : pdfDictionary(data)
  }

  #array(): PdfValue {
    const items: PdfValue[] = []
    while (!this.#take(']')) items.push(this.value())
    return pdfArray(items)
  }

  #name(): string {
    const written = this.#regularCharacters()
    const bytes = written.replace(/#([\da-f]{2})/gi, (_, hex) => String.fromCharCode(Number.parseInt(hex, 16)))
    return new TextDecoder().decode(Uint8Array.from(bytes, (char) => char.charCodeAt(0)))
  }

  #literalString(): number[] {
    const bytes: number[] = []
    for (let char = this.#next(); char && char !== ')'; char = this.#next()) {
      const escaped = char === '\\' && this.#next()
      bytes.push(escaped ? (ESCAPES[escaped] ?? escaped.charCodeAt(0)) : char.charCodeAt(0))
    }
    return bytes
  }

  #hexString(): number[] {
    const digits = this.word()
    this.#take('>')
    return (digits.match(/../g) ?? []).map((pair) => Number.parseInt(pair, 16))
  }

  #regularCharacters(): string {
    let word = ''
    while (this.#peek() && !(WHITESPACE + DELIMITERS).includes(this.#peek())) word += this.#next()
    return word
  }

  #take(token: string): boolean {
    this.#skipWhitespace()
    if (![...token].every((char, index) => this.#peek(index) === char)) return false
    this.position += token.length
    return true
  }

  #skipWhitespace() {
    while (this.#peek() && WHITESPACE.includes(this.#peek())) this.position++
  }

  #next(): string {
    const char = this.#peek()
    this.position++
    return char
  }

  /** The character ahead, or the empty text at the end. */
  #peek(ahead = 0): string {
    const at = this.position + ahead
    return at < this.bytes.length ? String.fromCharCode(this.bytes[at]) : ''
  }
}
