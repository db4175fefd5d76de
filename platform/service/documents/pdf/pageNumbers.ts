import { readChineseNumber } from '../readChineseNumber'
import type { PlacedLine, Token } from '../Token'
import { plainLineText, tokenizeLines } from './tokenizeLines'

export interface RunningLine extends PlacedLine {
  /** The line's tokens without the page's number. */
  tokens: Token[]
}

/** Where these signs are no part of a word: in "第三页", "共十页" and "- 三 -". */
const CHINESE_NUMBER = String.raw`(?<=[第共] ?|^\P{L}*)[〇零一二三四五六七八九十百]+(?= ?[页頁]|\P{L}*$)`
/** With its separators, for "1,000" is no 1. Small Roman numerals count too, and so do full-width figures. */
export const NUMBER = new RegExp(
  String.raw`[\d０-９]+(?:[.,:．，：][\d０-９]+)*|\b(?:[ivxl]+|[IVXL]+)\b|${CHINESE_NUMBER}`,
  'gu',
)
const ROMAN = new Map(Object.entries({ i: 1, v: 5, x: 10, l: 50 }))

/** In the shape of a line: its first number is a page's, for it says so or says nothing else. */
const NAMES_PAGE = /^\P{L}*(?:$|page 0|第 ?0 ?页)/iu
/** Before the first one of a document, which may be a part of another. */
const MOST_PAGES_BEFORE = 99

const numbersIn = (text: string): string[] => text.match(NUMBER) ?? []

export function quantityOf(written: string): number {
  const number = written.normalize('NFKC')
  if (/\d/.test(number)) return /^\d+$/.test(number) ? Number(number) : Number.NaN
  if (/\p{sc=Han}/u.test(number)) return readChineseNumber(number)
  const digits = [...number.toLowerCase()].map((letter) => ROMAN.get(letter) ?? 0)
  return digits.reduce((sum, digit, index) => (digit < (digits[index + 1] ?? 0) ? sum - digit : sum + digit), 0)
}

/** What lines have in common that differ in their numbers only. */
export const shapeOf = ({ line }: PlacedLine) => plainLineText(line).replace(NUMBER, '0')

/** Whether two lines are the same but for numbers that rise with the pages. */
export function countsOn(a: PlacedLine, b: PlacedLine): boolean {
  if (a.line === b.line || a.line.chars.length === 0 || shapeOf(a) !== shapeOf(b)) return false
  const others = numbersIn(plainLineText(b.line))
  return numbersIn(plainLineText(a.line)).every(
    (number, slot) => number === others[slot] || quantityOf(others[slot]) - quantityOf(number) === b.page - a.page,
  )
}

/**
 * Gives lines of one shape, in the order of their pages, the tokens that say more than the page's number and, beside
 * that, the number of pages ("3 of 12").
 */
export function withoutPageNumbers(alike: readonly PlacedLine[], pageCount: number): RunningLine[] {
  const all = alike.map(({ page, line }) => ({ page, numbers: numbersIn(plainLineText(line)).map(quantityOf) }))
  const pagesBefore = NAMES_PAGE.test(shapeOf(alike[0])) ? MOST_PAGES_BEFORE : 0
  const rises = (slot: number, from: number, to: number) =>
    all[from]?.page < all[to]?.page && all[to].numbers[slot] - all[from].numbers[slot] === all[to].page - all[from].page

  function isPageNumber(slot: number, index: number): boolean {
    const { page, numbers } = all[index]
    const number = numbers[slot]
    // an invoice's number may rise with the pages too, but is higher than the count of pages so far
    if (!(number <= page + 1 + (slot === 0 ? pagesBefore : 0))) return false
    if (rises(slot, index - 1, index) || rises(slot, index, index + 1)) return true
    const isConstant = [index - 1, index + 1].some((other) => all[other]?.numbers[slot] === number)
    return number === 1 && !isConstant && !rises(slot, index - 1, index + 1)
  }

  /** Whether a number beside the page's is the highest of those, or the document's own number of pages. */
  function countsPages(slot: number, beside: number, index: number): boolean {
    const number = all[index].numbers[slot]
    if (!isPageNumber(beside, index)) return false
    const pages = all.filter(({ numbers }) => numbers[slot] === number).map(({ numbers }) => numbers[beside])
    return number === Math.max(...pages) || (number === pageCount && pages.length > 1)
  }

  /** It follows the page's number, or stands before that where none follows: "Revision 2, page 1 of 2". */
  const isPageCount = (slot: number, index: number) =>
    countsPages(slot, slot - 1, index) ||
    (countsPages(slot, slot + 1, index) && !countsPages(slot + 2, slot + 1, index))

  return alike.map((own, index) => {
    const text = plainLineText(own.line)
    const starts = [...text.matchAll(NUMBER)].map((number) => number.index)
    let end = 0
    const tokens = tokenizeLines([own]).filter((token) => {
      // a character without a code has a label for its text
      const start = Math.max(end, text.indexOf(token.text, end))
      end = start + token.text.length
      return !starts.some(
        (at, slot) => at >= start && at < end && (isPageNumber(slot, index) || isPageCount(slot, index)),
      )
    })
    return { ...own, tokens }
  })
}

/** Whether lines say on which page of the document each of them stands, and no other number. */
export function nameOwnPages(alike: readonly PlacedLine[], pageCount: number): boolean {
  return (
    alike.every((own) => {
      const [number = ''] = numbersIn(plainLineText(own.line))
      return NAMES_PAGE.test(shapeOf(own)) && quantityOf(number) === own.page + 1
    }) && withoutPageNumbers(alike, pageCount).every(({ tokens }) => !tokens.some(({ text }) => /[\d０-９]/.test(text)))
  )
}
