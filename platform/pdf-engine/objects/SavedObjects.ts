import { ObjectParser } from './ObjectParser'
import { entriesOf, objectNumberOf, type PdfDictionary, type PdfValue, targetOf } from './PdfValue'

/** The pointer to the cross-reference table lies within this many bytes of the end. */
const TAIL_BYTES = 64

/** The objects of a file that PDFium has saved: it has one plain cross-reference table and no object streams. */
export class SavedObjects {
  readonly trailer: PdfDictionary
  /** Where the cross-reference table begins, in bytes from the file's start. */
  readonly tableOffset: number
  readonly #offsets = new Map<number, number>()

  constructor(private readonly bytes: Uint8Array) {
    this.tableOffset = Number(/startxref\s+(\d+)/.exec(String.fromCharCode(...bytes.subarray(-TAIL_BYTES)))?.[1])
    const parser = new ObjectParser(bytes, this.tableOffset)
    if (parser.word() !== 'xref') throw new Error('The saved document has no cross-reference table')

    for (let word = parser.word(); /^\d+$/.test(word); word = parser.word()) {
      const end = Number(word) + Number(parser.word())
      for (let objectNumber = Number(word); objectNumber < end; objectNumber++) {
        const [offset, , state] = [parser.word(), parser.word(), parser.word()]
        if (state === 'n') this.#offsets.set(objectNumber, Number(offset))
      }
    }
    this.trailer = entriesOf(parser.value())
  }

  get(objectNumber: number): PdfValue | undefined {
    const offset = this.#offsets.get(objectNumber)
    if (offset === undefined) return undefined
    const parser = new ObjectParser(this.bytes, offset)
    const [, , keyword] = [parser.word(), parser.word(), parser.word()]
    return keyword === 'obj' ? parser.value() : undefined
  }

  /** What a reference points to; any other value as it is. */
  resolve(value: PdfValue | undefined): PdfValue | undefined {
    const key = targetOf(value)
    return key ? this.get(objectNumberOf(key)) : value
  }
}
