import { sumBy } from 'lodash-es'
import { type Cell, tokensOf } from '../documents/Passage'
import type { ReadDocument } from '../documents/ReadDocument'
import { type Token, textOf } from '../documents/Token'
import { isHeadRow } from './isHeadRow'
import { PhraseIndex } from './PhraseIndex'
import { LABEL_ENDS } from './readKeyElements'
import type { Vocabulary } from './Vocabulary'

/** Words of a `CountedText`, by position; `to` is excluded. */
export interface Stretch {
  from: number
  to: number
}

interface CountedPassage extends Stretch {
  /** All that it says, whether that counts or not. */
  tokens: Token[]
  /** Of a PDF's row. */
  cells?: Cell[]
  /** How many tokens at its start only number it. They don't count: a copied list may go on with other numbers. */
  numbering: number
  /** In a PDF: a title, or a row that is or could be the head of a table. */
  isHeading: boolean
  /** Such a row, where it could belong to a list of short texts. Of a form left blank, half of the cells are empty. */
  isListed: boolean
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
  /**
   * The `tokens` of each passage that may hold the label of a key element. Noted while the words are counted: those of
   * a long tender don't fit the processor's cache, so that a second walk through them would take as long as the first.
   */
  labelEnds: ReadonlySet<readonly Token[]>
}

const startsWithNumber = ([first]: readonly Token[]) => /^[\p{Nd}.]+$/u.test(first?.text ?? '')

/** “附表一：拟投入本标段的主要施工设备表” was read as a paragraph, since what has a colon could state a term. */
const isFormTitle = (tokens: readonly Token[]) =>
  tokens[0]?.text === '附' && /^附[表件录图][一二三四五六七八九十\d]*[：:、\s]*[^\d。；，]{1,30}$/u.test(textOf(tokens))

/** A workbook is cut into cells, a PDF into paragraphs and rows. */
function passagesOf({ body, pages }: ReadDocument): Omit<CountedPassage, keyof Stretch>[] {
  const passages = body.filter(({ kind }) => kind !== 'contents')
  if (pages.length === 0) {
    return passages.flatMap(({ tokens, cells = [{ tokens }] }) =>
      cells.map((cell, column) => {
        const numbering = Number(column === 0 && startsWithNumber(cell.tokens))
        return { tokens: cell.tokens, numbering, isHeading: false, isListed: false }
      }),
    )
  }
  return passages.map((passage) => {
    const { kind, tokens, numbering, table, cells } = passage
    const isFirst = table !== undefined && table.rows.length > 1 && table.rows[0] === passage
    const isHead = cells !== undefined && isHeadRow(cells, isFirst)
    return {
      tokens,
      cells,
      numbering: numbering || Number(startsWithNumber(tokens)),
      isHeading: kind === 'title' || isHead || isFormTitle(tokens),
      isListed: isHead && !isFirst && cells.filter((cell) => cell.tokens.length > 0).length > cells.length / 2,
    }
  })
}

/** In words. A form's cell, such as 项目 or 年, would take that out of every sentence. */
const SHORTEST_LINE = 3

/** A whitelisted text may run over several passages. Of one that isn't there as a whole, such as a form, each line counts. */
function findWhitelisted(
  passages: readonly Pick<CountedPassage, 'tokens'>[],
  whitelist: readonly string[],
  vocabulary: Vocabulary,
): Set<Token> {
  if (whitelist.length === 0) return new Set()
  const words = tokensOf(passages).filter((token) => vocabulary.codeOf(token) !== undefined)
  const index = new PhraseIndex(words.flatMap((token) => vocabulary.codeOf(token) ?? []))
  const find = (phrase: readonly number[]) => index.find(phrase).flatMap((at) => words.slice(at, at + phrase.length))
  const findLines = (text: string) => {
    const lines = text.split('\n').map((line) => vocabulary.encode(line))
    return lines.filter(({ length }) => length >= SHORTEST_LINE).flatMap(find)
  }
  return new Set(
    whitelist.flatMap((text) => {
      const whole = find(vocabulary.encode(text))
      return whole.length > 0 ? whole : findLines(text)
    }),
  )
}

/** Leaves out headers, footers, the contents, punctuation, the numbers of passages and the whitelist's texts. */
export function countText(document: ReadDocument, whitelist: readonly string[], vocabulary: Vocabulary): CountedText {
  const all = passagesOf(document)
  const whitelisted = findWhitelisted(all, whitelist, vocabulary)
  const passages: CountedPassage[] = []
  const endsLabel = new Set(vocabulary.encode(LABEL_ENDS))
  const labelEnds = new Set<readonly Token[]>()
  const room = sumBy(all, ({ tokens }) => tokens.length)
  const [codes, passageAt, tokenAt] = [new Int32Array(room), new Int32Array(room), new Int32Array(room)]
  let count = 0
  for (const { tokens, cells, numbering, isHeading, isListed } of all) {
    const from = count
    for (let place = numbering; place < tokens.length; place++) {
      const code = vocabulary.codeOf(tokens[place])
      if (code === undefined) continue
      if (endsLabel.has(code)) labelEnds.add(tokens)
      if (whitelisted.has(tokens[place])) continue
      codes[count] = code
      passageAt[count] = passages.length
      tokenAt[count++] = place
    }
    if (count > from) passages.push({ from, to: count, tokens, cells, numbering, isHeading, isListed })
  }
  const used = (list: Int32Array) => list.subarray(0, count)
  return { passages, codes: used(codes), passageAt: used(passageAt), tokenAt: used(tokenAt), whitelisted, labelEnds }
}

const BRACKETS = ['（）', '()', '《》', '“”', '【】', '「」']
const OPENING = new Map(BRACKETS.map(([opening, closing]) => [closing, opening]))
const CLOSING = new Map(BRACKETS.map(([opening, closing]) => [opening, closing]))

const countOf = (tokens: readonly Token[], text: string) => tokens.filter((token) => token.text === text).length

/** Whether only the other half of a token's bracket is among those from `first` up to `end`. */
function isMissing(
  tokens: readonly Token[],
  place: number,
  otherHalves: Map<string, string>,
  first: number,
  end: number,
) {
  const text = tokens[place]?.text
  const other = otherHalves.get(text)
  if (other === undefined) return false
  const within = tokens.slice(first, end)
  return countOf(within, other) > countOf(within, text)
}

/** The tokens of a stretch, with the punctuation inside it and the other half of each bracket. */
function writtenTokens({ passages, passageAt, tokenAt }: CountedText, { from, to }: Stretch): Token[] {
  const { tokens } = passages[passageAt[from]]
  let first = tokenAt[from]
  let end = tokenAt[to - 1] + 1
  while (isMissing(tokens, end, OPENING, first, end)) end++
  while (isMissing(tokens, first - 1, CLOSING, first, end)) first--
  return tokens.slice(first, end)
}

/** The stretch as it is written; in pieces where whitelisted text interrupts it. */
export function writtenPieces(text: CountedText, stretch: Stretch): Token[][] {
  const written = writtenTokens(text, stretch)
  if (text.whitelisted.size === 0) return [written]
  const pieces: Token[][] = [[]]
  for (const token of written) {
    if (text.whitelisted.has(token)) pieces.push([])
    else pieces[pieces.length - 1].push(token)
  }
  return pieces.filter((piece) => piece.some(({ text }) => /[\p{L}\p{N}]/u.test(text)))
}
