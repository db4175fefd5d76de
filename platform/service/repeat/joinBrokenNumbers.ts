import { toReadingFrame, widthOf } from '@platform/pdf-engine/layout/boxes'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { type Cell, type Passage, tokensOf } from '../documents/Passage'
import type { PageBox, PlacedChar, Token } from '../documents/Token'

const PART = /^[\d.,]+$/
/**
 * A price or a quantity, or as many digits as a mobile number or an account has, which is up to 23. What is shorter is not
 * broken, and two accounts are longer.
 */
const BREAKABLE = /^(?:\d+(?:,\d{3})*\.\d{2,3}|\d{11,23})$/
/** In em: the most that a cell leaves free on either side of its text. */
const LARGEST_MARGIN = 0.7

const lineWidth = ({ line }: PlacedChar) => widthOf(toReadingFrame(line.box, line.direction))

/** Whether the next character had no room in the line of the one before. */
function isFull({ line }: PlacedChar, next: PlacedChar, frame: PageBox): boolean {
  const [left, , right] = toReadingFrame(frame.box, line.direction)
  const [start, , end] = toReadingFrame(line.box, line.direction)
  const margin = Math.min(start - left, right - end, LARGEST_MARGIN * line.fontSize)
  return end - start + widthOf(toReadingFrame(next.box, line.direction)) > right - left - 2 * margin
}

function joinIn({ tokens, frame }: Cell): Token[] {
  const goesOn = (before: Token, token: Token) => {
    const [end, start] = [before.chars.at(-1), token.chars.at(0)]
    if (!frame || !end || !start || !PART.test(before.text) || !PART.test(token.text)) return false
    return end.line === start.line ? !token.spaceBefore : isFull(end, start, frame)
  }
  return splitBefore(tokens, (token, sofar) => !goesOn(sofar[sofar.length - 1], token)).flatMap((parts) => {
    const text = parts.map((part) => part.text).join('')
    const chars = parts.flatMap((part) => part.chars)
    // two numbers below each other may fill their cell, too, but are mostly of one length
    const isBroken = BREAKABLE.test(text) && lineWidth(chars[chars.length - 1]) < lineWidth(chars[0])
    return isBroken ? [{ ...parts[0], text, chars }] : parts
  })
}

/** Whether a cell has several lines. Most have only one word, whose characters would have to be fetched from memory. */
const hasLines = ({ tokens }: Cell) =>
  tokens.length > 1 && tokens[0].chars[0]?.line !== tokens[tokens.length - 1].chars.at(-1)?.line

/** Makes each number of a row that is broken at its cell's edge one word: "24130." above "00". */
export function joinBrokenNumbers(passage: Pick<Passage, 'tokens' | 'cells'>): Pick<Passage, 'tokens' | 'cells'> {
  if (!passage.cells?.some(hasLines)) return passage
  const cells = passage.cells.map((cell) => ({ ...cell, tokens: joinIn(cell) }))
  return { tokens: tokensOf(cells), cells }
}

/**
 * A row with its rest from the next page, if the page's end cuts a number: "110101198303033" above "456". What begins
 * with a text in the first cell is a row of its own.
 */
export function joinCutRow(row: Passage, next?: Passage): Pick<Passage, 'tokens' | 'cells'> | undefined {
  const [begun, rest] = [row.cells, next?.cells]
  if (!begun?.[0].tokens.length || rest?.length !== begun.length || rest[0].tokens.length > 0) return undefined
  const cells = begun.map((cell, column) => ({ ...cell, tokens: [...cell.tokens, ...rest[column].tokens] }))
  const whole = joinBrokenNumbers({ tokens: tokensOf(cells), cells })
  return whole.tokens.some(({ chars }) => chars[0]?.page !== chars.at(-1)?.page) ? whole : undefined
}
