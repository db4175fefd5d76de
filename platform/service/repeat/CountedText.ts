import { sumBy } from 'lodash-es'
import type { ReadDocument } from '../documents/ReadDocument'
import type { Token } from '../documents/Token'
import { PhraseIndex } from './PhraseIndex'
import type { Vocabulary } from './Vocabulary'

/** Words of a `CountedText`, by position; `to` is excluded. */
export interface Stretch {
  from: number
  to: number
}

interface CountedPassage extends Stretch {
  /** All that it says, whether that counts or not. */
  tokens: Token[]
}

/** The words of a document that count as repeated or not, in one list. */
export interface CountedText {
  /** Without those that have no such word. */
  passages: CountedPassage[]
  /** The next three are by position. */
  codes: Int32Array
  passageAt: Int32Array
  /** The word's place among its passage's `tokens`. */
  tokenAt: Int32Array
  whitelisted: ReadonlySet<Token>
}

/** A workbook is cut into cells, a PDF into paragraphs and rows. */
function passagesOf({ body, pages }: ReadDocument): Token[][] {
  const passages = body.filter(({ kind }) => kind !== 'contents')
  const pieces = pages.length > 0 ? passages : passages.flatMap((passage) => passage.cells ?? passage)
  return pieces.map(({ tokens }) => tokens)
}

/** A whitelisted text may run over several passages. */
function findWhitelisted(
  passages: readonly Token[][],
  whitelist: readonly string[],
  vocabulary: Vocabulary,
): Set<Token> {
  if (whitelist.length === 0) return new Set()
  const words = passages.flat().filter((token) => vocabulary.codeOf(token) !== undefined)
  const index = new PhraseIndex(words.flatMap((token) => vocabulary.codeOf(token) ?? []))
  const phrases = whitelist.map((text) => vocabulary.encode(text))
  return new Set(phrases.flatMap((phrase) => index.find(phrase).flatMap((at) => words.slice(at, at + phrase.length))))
}

/** Leaves out headers, footers, the contents, punctuation and the whitelist's texts. */
export function countText(document: ReadDocument, whitelist: readonly string[], vocabulary: Vocabulary): CountedText {
  const all = passagesOf(document)
  const whitelisted = findWhitelisted(all, whitelist, vocabulary)
  const passages: CountedPassage[] = []
  const room = sumBy(all, 'length')
  const [codes, passageAt, tokenAt] = [new Int32Array(room), new Int32Array(room), new Int32Array(room)]
  let count = 0
  for (const tokens of all) {
    const from = count
    for (let place = 0; place < tokens.length; place++) {
      const code = vocabulary.codeOf(tokens[place])
      if (code === undefined || whitelisted.has(tokens[place])) continue
      codes[count] = code
      passageAt[count] = passages.length
      tokenAt[count++] = place
    }
    if (count > from) passages.push({ from, to: count, tokens })
  }
  const used = (list: Int32Array) => list.subarray(0, count)
  return { passages, codes: used(codes), passageAt: used(passageAt), tokenAt: used(tokenAt), whitelisted }
}

/** The stretch as it is written, with the punctuation inside it; in pieces where whitelisted text interrupts it. */
export function writtenPieces(text: CountedText, { from, to }: Stretch): Token[][] {
  const { tokens } = text.passages[text.passageAt[from]]
  const pieces: Token[][] = [[]]
  for (const token of tokens.slice(text.tokenAt[from], text.tokenAt[to - 1] + 1)) {
    if (text.whitelisted.has(token)) pieces.push([])
    else pieces[pieces.length - 1].push(token)
  }
  return pieces.filter((piece) => piece.some(({ text }) => /[\p{L}\p{N}]/u.test(text)))
}
