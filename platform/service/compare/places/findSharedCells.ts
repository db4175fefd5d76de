import { boxAround, centerY } from '@platform/pdf-engine/layout/boxes'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Side } from '@/session/protocol/DiffRecord'
import { isPicture, keyOf, type Token } from '../../documents/Token'
import type { Place } from './Place'
import type { PlacedWord } from './placeWords'

// In em.
/** White space that parts two cells. */
export const CELL_GAP = 0.8
/** The gap between two words of a justified line is hardly wider. */
const WIDEST_WORD_SPACE = 1.5
/** The white space between two lines of a cell. */
const MOST_LEADING = 1
/** The words of a line stand at one height. */
const SAME_HEIGHT = 0.3

export const SIDES = ['left', 'right'] as const

/** Equal words of two documents. */
export type Match = readonly [left: Token, right: Token]

/**
 * Words that both documents have together: on a line, or in one of the two on a line and in the other on several below
 * each other, since its column is narrower.
 */
export interface SharedCell extends Record<Side, Place> {
  /** In the order of each document. */
  tokens: Record<Side, Token[]>
  /** It reads the same in both. */
  isInOrder: boolean
}

export const isLevel = (a: PlacedWord, b: PlacedWord) =>
  a.page === b.page &&
  a.area === b.area &&
  Math.abs(centerY(a.box) - centerY(b.box)) < SAME_HEIGHT * Math.min(a.em, b.em)

/** In em. */
export const gapBetween = (a: PlacedWord, b: PlacedWord) =>
  Math.max(b.box[0] - a.box[2], a.box[0] - b.box[2]) / Math.min(a.em, b.em)

/** Whether a text may go on from one word to another that stands on the next line. */
export const isNextLine = (a: PlacedWord, b: PlacedWord) =>
  a.page === b.page &&
  a.area === b.area &&
  b.box[0] < a.box[2] &&
  b.box[1] > a.box[1] &&
  b.box[1] - a.box[3] < MOST_LEADING * a.em

/** The words of a document line by line and from the left, whatever columns and cells they were read as. */
export function readLines(words: readonly PlacedWord[]): PlacedWord[][] {
  const sorted = words.toSorted(
    (a, b) => a.page - b.page || a.area - b.area || centerY(a.box) - centerY(b.box) || a.box[0] - b.box[0],
  )
  const lines = splitBefore(sorted, (word, line) => !isLevel(word, line[line.length - 1]))
  return lines.map((line) => line.sort((a, b) => a.box[0] - b.box[0]))
}

/** One document, with the number of its match for each word. */
interface Reading {
  lines: PlacedWord[][]
  /** In em: the white space before each word in its line. */
  gaps: number[]
  numberOf: ReadonlyMap<Token, number>
  /** By the number of their match: its word, and how many words stand before that. */
  words: PlacedWord[]
  order: number[]
}

function readMatches(words: readonly PlacedWord[], matches: readonly Match[], side: 0 | 1): Reading {
  const lines = readLines(words)
  const reading: Reading = {
    lines,
    gaps: lines.flatMap((line) => line.map((word, at) => (at === 0 ? 0 : gapBetween(line[at - 1], word)))),
    numberOf: new Map(matches.map((match, number) => [match[side], number])),
    words: [],
    order: [],
  }
  for (const [place, word] of lines.flat().entries()) {
    const number = reading.numberOf.get(word.token)
    if (number === undefined) continue
    reading.words[number] = word
    reading.order[number] = place
  }
  return reading
}

/** In em: the widest white space between two words of a line, whatever stands between them. */
function widestGap({ gaps, order }: Reading, a: number, b: number): number {
  const [from, to] = [order[a], order[b]].sort((one, other) => one - other)
  return Math.max(...gaps.slice(from + 1, to + 1))
}

export function findSharedCells(words: Record<Side, readonly PlacedWord[]>, matches: readonly Match[]): SharedCell[] {
  const [left, right] = [readMatches(words.left, matches, 0), readMatches(words.right, matches, 1)]
  /** For each match another one of its cell, up to the first, which has itself. */
  const parents = matches.map((_, number) => number)
  const firstOf = (number: number) => {
    let first = number
    while (parents[first] !== first) {
      parents[first] = parents[parents[first]]
      first = parents[first]
    }
    return first
  }
  const isPlaced = (number: number) => left.words[number] !== undefined && right.words[number] !== undefined
  /** Whether words that one document has on a line stand together in the other one, too. */
  function areTogether(reading: Reading, other: Reading, last: number, number: number): boolean {
    // in a tight table the next column is hardly further away than the next word
    if ([left, right].every(({ words }) => words[last].text !== words[number].text)) return false
    const gap = widestGap(reading, last, number)
    const [a, b] = [other.words[last], other.words[number]]
    if (isLevel(a, b)) return gap < CELL_GAP && widestGap(other, last, number) < WIDEST_WORD_SPACE
    // a text goes on below its line, but not with a picture
    return gap < CELL_GAP && isNextLine(a, b) && ![a, b].some(({ token }) => isPicture(token))
  }
  function join(reading: Reading, other: Reading) {
    for (const line of reading.lines) {
      let last: number | undefined
      for (const word of line) {
        const number = reading.numberOf.get(word.token)
        if (number === undefined || !isPlaced(number)) continue
        if (last !== undefined && areTogether(reading, other, last, number)) parents[firstOf(number)] = firstOf(last)
        last = number
      }
    }
  }
  join(left, right)
  join(right, left)

  const groups = new Map<number, number[]>()
  for (const number of matches.keys()) {
    if (!isPlaced(number)) continue
    const first = firstOf(number)
    const group = groups.get(first)
    if (group) group.push(number)
    else groups.set(first, [number])
  }
  const placeOf = (words: readonly PlacedWord[]): Place => {
    const [{ page, area, em, isInner, frame, cell }] = words
    const own = words.filter((word) => word.page === page)
    return { page, area, em, isInner, cell, box: boxAround(own), frame: frame && boxAround([...own, { box: frame }]) }
  }
  // of two equal words, as in "from time to time", either may have been taken for the other
  const readAlike = (number: number, other: number) =>
    number === other || keyOf(matches[number][0]) === keyOf(matches[other][1])
  return [...groups.values()].map((numbers) => {
    const [a, b] = [left, right].map(({ order }) => numbers.toSorted((one, other) => order[one] - order[other]))
    return {
      left: placeOf(a.map((number) => left.words[number])),
      right: placeOf(b.map((number) => right.words[number])),
      tokens: { left: a.map((number) => matches[number][0]), right: b.map((number) => matches[number][1]) },
      isInOrder: a.every((number, index) => readAlike(number, b[index])),
    }
  })
}
