import type { PlacedLine, Token } from '../Token'
import { lineText, tokenizeLines } from './tokenizeLines'

/** With its separators, for "1,000" is no 1. Small Roman numerals count too. */
const NUMBER = /\d+(?:[.,:]\d+)*|\b(?:[ivxl]+|[IVXL]+)\b/g
const ROMAN = new Map(Object.entries({ i: 1, v: 5, x: 10, l: 50 }))

const numbersIn = (text: string): string[] => text.match(NUMBER) ?? []

function quantityOf(number: string): number {
  if (/\d/.test(number)) return /^\d+$/.test(number) ? Number(number) : Number.NaN
  const digits = [...number.toLowerCase()].map((letter) => ROMAN.get(letter) ?? 0)
  return digits.reduce((sum, digit, index) => (digit < (digits[index + 1] ?? 0) ? sum - digit : sum + digit), 0)
}

/** What lines have in common that differ in their numbers only. */
export const shapeOf = ({ line }: PlacedLine) => lineText(line).replace(NUMBER, '0')

/** Whether two lines are the same but for numbers that rise with the pages. */
export function countsOn(a: PlacedLine, b: PlacedLine): boolean {
  if (a.line === b.line || a.line.chars.length === 0 || shapeOf(a) !== shapeOf(b)) return false
  const others = numbersIn(lineText(b.line))
  return numbersIn(lineText(a.line)).every(
    (number, slot) => number === others[slot] || quantityOf(others[slot]) - quantityOf(number) === b.page - a.page,
  )
}

/**
 * The tokens of a line without its page's number, and without the number of pages beside that ("3 of 12"). `alike` are
 * all lines of its shape, in the order of their pages; none where it stands by itself.
 */
export function withoutPageNumber(own: PlacedLine, alike: readonly PlacedLine[], pageCount: number): Token[] {
  const lines = alike.length > 0 ? alike : [own]
  const all = lines.map(({ page, line }) => ({ page, numbers: numbersIn(lineText(line)).map(quantityOf) }))
  const index = lines.indexOf(own)
  const { page, numbers } = all[index]
  const rises = (slot: number, from: number, to: number) =>
    all[from]?.page < all[to]?.page && all[to].numbers[slot] - all[from].numbers[slot] === all[to].page - all[from].page

  function isPageNumber(slot: number): boolean {
    const number = numbers[slot]
    // an invoice's number may rise with the pages too, but is higher than the count of pages so far
    if (!(number <= page + 1)) return false
    if (rises(slot, index - 1, index) || rises(slot, index, index + 1)) return true
    const isConstant = [index - 1, index + 1].some((other) => all[other]?.numbers[slot] === number)
    return number === 1 && !isConstant && !rises(slot, index - 1, index + 1)
  }

  /** It stands beside the page's number, and is the highest of those or the document's own number of pages. */
  function isPageCount(slot: number): boolean {
    const others = all.filter((other) => other.numbers[slot] === numbers[slot])
    return [slot - 1, slot + 1].some((beside) => {
      const highest = Math.max(...others.map((other) => other.numbers[beside]))
      const isCount = numbers[slot] === highest || (numbers[slot] === pageCount && others.length > 1)
      return isCount && isPageNumber(beside)
    })
  }

  let slot = 0
  return tokenizeLines([own]).filter(({ text }) => {
    const slots = numbersIn(text).map(() => slot++)
    return !slots.some((each) => isPageNumber(each) || isPageCount(each))
  })
}
