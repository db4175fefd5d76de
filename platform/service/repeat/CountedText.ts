import { sumBy } from 'lodash-es'
import { type Cell, type Passage, tokensOf } from '../documents/Passage'
import type { ReadDocument } from '../documents/ReadDocument'
import { type Token, textOf } from '../documents/Token'
import { findHeads } from './isHeadRow'
import { joinBrokenNumbers, joinCutRow } from './joinBrokenNumbers'
import { joinGroupedNumbers } from './joinGroupedNumbers'
import { PhraseIndex } from './PhraseIndex'
import { LABEL_ENDS } from './readKeyElements'
import type { Vocabulary } from './Vocabulary'

/** Words of a `CountedText`, by position; `to` is excluded. */
export interface Stretch {
  from: number
  to: number
}

interface CountedPassage extends Stretch {
  /** All that the passage says, whether that counts or not. */
  tokens: Token[]
  /** The cells, where it is a row in a PDF. */
  cells?: Cell[]
  /** How many tokens at its start only number it. They don't count: a copied list may go on with other numbers. */
  numbering: number
  /** In a PDF: a title, or a row that is or could be the head of a table. */
  isHeading: boolean
  /** In a PDF: a row that could be a head or one of a list of short texts. In a blank form, half of it is empty. */
  isListed: boolean
  /** It names an account, a phone or an identity card, which no two tenders share by chance. */
  hasLongNumber: boolean
}

/** The words of a document that count as repeated or not, in one list. */
export interface CountedText {
  /** The passages that have a word that counts. */
  passages: CountedPassage[]
  /** The words' numbers in the project's vocabulary. This list and the next two are by position. */
  codes: Int32Array
  passageAt: Int32Array
  /** The word's place among its passage's `tokens`. */
  tokenAt: Int32Array
  whitelisted: ReadonlySet<Token>
  /**
   * The document's passages that may hold the label of a key element. Noted while the words are counted: those of a long
   * tender don't fit the processor's cache, so that a second walk through them would take as long as the first.
   */
  mayHaveLabel: ReadonlySet<Passage>
}

/**
 * As long as a phone number, and neither a date (20240318) nor the code of a bill's item (040101001001). Behind the area
 * code of a phone, 055163370021, no number begins with 0 or 1.
 */
const LONG_NUMBER = /^(?!(?:19|20)\d\d[01]\d[0-3]\d$|0\d{3}[01]\d{4}(?:\d{3})?$)\d{7,}$/
/** 91320100MA1X4K7Y20: 18 characters, the first 8 for the company's kind and region. None is an I, O, S, V or Z. */
const CREDIT_CODE = /^\d{8}M[\dA-HJ-NP-RTUWXY]{9}/i
/** What stands before the number of the project itself, a price or a quantity. */
const BEFORE_OTHERS = /(?:(?:招标|采购|项目|工程|标段|文件)编号|元[）)]|\p{Sc}|m[23])[^\p{L}\p{N}]*$/u
/** In words: the longest of these with the punctuation behind it. */
const LONGEST_BEFORE = 6

/** A landline number with its area code: 025-84411093, whose end reads as a negative number, or (025) 84411093. */
const LANDLINE = /^0\d{2,3}[-－–—)）] ?[2-8]\d{6,7}$/
const AREA_CODE = /^0\d{2,3}$/

/**
 * Whether it is an account, a phone with its area code, or an identity card. Other long numbers are the same in all
 * tenders for a project.
 */
export function isLongNumber(tokens: readonly Token[], place: number): boolean {
  const { text } = tokens[place]
  if (text.length < 3) return false
  if (AREA_CODE.test(text)) {
    const end = tokens[place + 1]?.text.length > 1 ? place + 1 : place + 2
    return LANDLINE.test(textOf(tokens.slice(place, end + 1))) && isLongNumber(tokens, end)
  }
  const digits = AREA_CODE.test(tokens[place - 1]?.text) ? text.replace('-', '') : text.replaceAll(' ', '')
  if (!LONG_NUMBER.test(digits) || tokens[place + 1]?.text === '元') return false
  return !BEFORE_OTHERS.test(textOf(tokens.slice(Math.max(place - LONGEST_BEFORE, 0), place)))
}

const startsWithNumber = (tokens: readonly Token[]) =>
  tokens.length > 0 && /^[\p{Nd}.]+$/u.test(tokens[0].text) && !isLongNumber(tokens, 0)

/** Whether it is a form's title, “附表一：施工设备表”, read as a paragraph since what has a colon could state a term. */
const isFormTitle = (tokens: readonly Token[]) =>
  tokens[0]?.text === '附' && /^附[表件录图][一二三四五六七八九十\d]*[：:、\s]*[^\d。；，]{1,30}$/u.test(textOf(tokens))

const isMostlyFilled = (cells: readonly Cell[] = []) =>
  cells.filter(({ tokens }) => tokens.length > 0).length > cells.length / 2

interface Part extends Omit<CountedPassage, keyof Stretch | 'hasLongNumber'> {
  passage: Passage
}

/** What a document is cut into: a workbook into cells, a PDF into paragraphs and rows. */
function* partsOf({ body, pages }: ReadDocument): Generator<Part> {
  const passages = body.filter(({ kind }) => kind !== 'contents')
  if (pages.length === 0) {
    for (const passage of passages) {
      for (const [column, cell] of (passage.cells ?? [passage]).entries()) {
        const { tokens } = joinGroupedNumbers({ tokens: cell.tokens })
        const numbering = Number(column === 0 && startsWithNumber(tokens))
        yield { passage, tokens, numbering, isHeading: false, isListed: false }
      }
    }
    return
  }
  const tables = new Set(passages.flatMap(({ table }) => table ?? []))
  const heads = new Set([...tables].flatMap(findHeads))
  let rest: Passage | undefined
  for (const [place, passage] of passages.entries()) {
    if (passage === rest) continue
    const { kind, numbering, table } = passage
    const next = passages[place + 1]
    const whole = joinCutRow(passage, next)
    if (whole) rest = next
    const { tokens, cells } = joinGroupedNumbers(whole ?? joinBrokenNumbers(passage))
    const isHead = heads.has(passage)
    yield {
      passage,
      tokens,
      cells,
      numbering: numbering || Number(startsWithNumber(tokens)),
      isHeading: kind === 'title' || isHead || isFormTitle(tokens),
      isListed: isHead && table?.rows[0] !== passage && isMostlyFilled(cells),
    }
  }
}

/** How many words a whitelisted line must have. A form's cell, such as 项目, would take that out of every sentence. */
const SHORTEST_LINE = 3
/** What a form leaves for the bidder to fill in: underscores, or blanks that were underlined. Two are mostly layout. */
const TO_FILL_IN = /[_＿ \u3000]{3,}/
/** How many words a part between these must have. Some are only labels, such as 身份证号码. */
const SHORTEST_PART = 6

/**
 * The words of whitelisted texts. One may run over several passages. A form that isn't there whole counts by line, and a
 * line that was filled in by what stands between.
 */
function findWhitelisted(
  passages: Iterable<Pick<CountedPassage, 'tokens'>>,
  whitelist: readonly string[],
  vocabulary: Vocabulary,
): Set<Token> {
  if (whitelist.length === 0) return new Set()
  const words = tokensOf([...passages]).filter((token) => vocabulary.codeOf(token) !== undefined)
  const index = new PhraseIndex(words.flatMap((token) => vocabulary.codeOf(token) ?? []))
  const find = (text: string, shortest = 1) => {
    const phrase = vocabulary.encode(text)
    return phrase.length < shortest ? [] : index.find(phrase).flatMap((at) => words.slice(at, at + phrase.length))
  }
  const findLine = (line: string) => {
    const whole = find(line, SHORTEST_LINE)
    if (whole.length > 0 || !TO_FILL_IN.test(line)) return whole
    return line.split(TO_FILL_IN).flatMap((part) => find(part, SHORTEST_PART))
  }
  // a table that was pasted cell by cell has the unit 项, which would take that out of every 项目
  const texts = whitelist.filter(({ length }) => length > 1)
  return new Set(
    texts.flatMap((text) => {
      const whole = find(text)
      return whole.length > 0 ? whole : text.split('\n').flatMap(findLine)
    }),
  )
}

/** To make plain lists into lists of integers would take ten times as long as all the counting. */
function withMoreRoom(list: Int32Array) {
  const longer = new Int32Array(2 * list.length)
  longer.set(list)
  return longer
}

/** Counts all words but those of headers, footers, the contents, the numbers of passages and the whitelist's texts. */
export function countText(document: ReadDocument, whitelist: readonly string[], vocabulary: Vocabulary): CountedText {
  // a whitelist is looked for in all parts first; else each is counted as soon as it is made, which takes less time
  const parts = whitelist.length > 0 ? [...partsOf(document)] : partsOf(document)
  const whitelisted = findWhitelisted(parts, whitelist, vocabulary)
  const passages: CountedPassage[] = []
  const endsLabel = new Set(vocabulary.encode(LABEL_ENDS))
  const mayHaveLabel = new Set<Passage>()
  const room = sumBy(document.body, ({ tokens }) => tokens.length)
  let [codes, passageAt, tokenAt] = [new Int32Array(room), new Int32Array(room), new Int32Array(room)]
  let count = 0
  const add = (code: number, place: number) => {
    if (count === codes.length) [codes, passageAt, tokenAt] = [codes, passageAt, tokenAt].map(withMoreRoom)
    codes[count] = code
    passageAt[count] = passages.length
    tokenAt[count++] = place
  }
  for (const { passage, tokens, cells, numbering, isHeading, isListed } of parts) {
    const from = count
    let hasLongNumber = false
    for (let place = numbering; place < tokens.length; place++) {
      const code = vocabulary.codeOf(tokens[place])
      if (code === undefined) continue
      if (endsLabel.has(code)) mayHaveLabel.add(passage)
      if (whitelisted.has(tokens[place])) continue
      if (!isLongNumber(tokens, place)) {
        add(code, place)
        continue
      }
      hasLongNumber = true
      const [creditCode] = CREDIT_CODE.exec(textOf(tokens.slice(place, place + 18)).replaceAll(' ', '')) ?? []
      for (const digit of vocabulary.digitsOf(tokens[place], creditCode)) add(digit, place)
    }
    if (count > from) passages.push({ from, to: count, tokens, cells, numbering, isHeading, isListed, hasLongNumber })
  }
  const used = (list: Int32Array) => list.subarray(0, count)
  return { passages, codes: used(codes), passageAt: used(passageAt), tokenAt: used(tokenAt), whitelisted, mayHaveLabel }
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
