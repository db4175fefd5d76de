import type { IndexPair } from '@engine/commands/results'
import { getRectCenter, isPointInRect, isRectIntersecting, type Rect } from '@viewer/core/viewerUtils'
import { minBy } from 'lodash-es'

// A page's recognised characters as one list, and where in it a point, a line, a word or a sentence is.

const SENTENCE_END = /[。！？；.]/
/** A line that ends or begins so stands for itself; between any others the break is a blank between two words. */
const NEEDS_NO_BLANK = /^[-\s\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\u3000-\u303f\uff00-\uffef]$/u

export interface OcrChar {
  text: string
  /** In points, origin top left. */
  box: Rect
}

export interface OcrTextBlock {
  str: string
  /** In reading order. */
  chars?: OcrChar[]
}

export interface OcrPageChar extends OcrChar {
  /** The position within its block. */
  index: number
  /** The whole text of its block. */
  str: string
}

/** Each block ends with a narrow entry without text, which gives the caret a place behind its last character. */
export function toPageChars(blocks: readonly OcrTextBlock[]): OcrPageChar[] {
  return blocks.flatMap(({ str, chars }) => {
    const last = chars?.at(-1)
    if (!chars || !last) return []
    const [, top, right, bottom] = last.box
    const blockEnd: OcrChar = { text: '', box: [right + 1, top, right + 2, bottom] }
    return [...chars, blockEnd].map((char, index) => ({ ...char, index, str }))
  })
}

export function joinTexts(chars: readonly OcrChar[]): string {
  return chars.map(({ text }) => text).join('')
}

/** What a reader copies: recognised lines lack the blank between the words where they wrap. */
export function readText(chars: readonly OcrPageChar[]): string {
  const letters = chars.filter(({ text }) => text)
  return letters
    .map(({ text, str, index }, at) => {
      const before = letters[at - 1]
      const beginsBlock = before && (before.str !== str || before.index >= index)
      return beginsBlock && ![before.text, text].some((char) => NEEDS_NO_BLANK.test(char)) ? ` ${text}` : text
    })
    .join('')
}

/** The entry under the point twice, or the nearest within the tolerances and the next, or [-1, -1]. */
export function getCharIndexByPoint(
  chars: readonly OcrChar[],
  x: number,
  y: number,
  xTolerance: number,
  yTolerance: number,
): IndexPair {
  const hit = chars.findIndex(({ box }) => isPointInRect(box, [x, y]))
  if (hit >= 0) return [hit, hit]
  const reach: Rect = [x - xTolerance, y - yTolerance, x + xTolerance, y + yTolerance]
  const near = chars.filter(({ box }) => isRectIntersecting(box, reach))
  // The line at the point's height comes first, however near the lines above and below it.
  const level = minBy(near, ({ box: [, top, , bottom] }) => Math.max(top - y, y - bottom))
  const line = near.filter(({ box }) => level && isOnLineOf(box, level.box))
  const nearest = minBy(line, ({ box: [left, , right] }) => Math.min(Math.abs(x - left), Math.abs(x - right)))
  if (!nearest) return [-1, -1]
  const index = chars.indexOf(nearest)
  return [index, Math.min(index + 1, chars.length - 1)]
}

/** Goes by the boxes' middles: recognised ones may fit their letters tightly, and those of two lines may overlap. */
function isOnLineOf(a: Rect, b: Rect): boolean {
  const height = Math.max(a[3] - a[1], b[3] - b[1])
  return Math.abs(getRectCenter(a)[1] - getRectCenter(b)[1]) < height / 2
}

/** From the first character of the block that holds an entry to the entry that ends it. */
export function findBlock(chars: readonly OcrPageChar[], at: number): IndexPair {
  const start = at - entryAt(chars, at).index
  let end = at
  while (chars[end + 1]?.index) end++
  return [start, end]
}

/** From the terminator before an entry, which is included, to the one after it, which is not. */
export function findSentence(chars: readonly OcrPageChar[], at: number): IndexPair {
  const [blockStart, blockEnd] = findBlock(chars, at)
  let [start, end] = [at, at]
  while (start > blockStart && !SENTENCE_END.test(chars[start].text)) start--
  while (end < blockEnd && !SENTENCE_END.test(chars[end].text)) end++
  return [start, end]
}

export function countSentences(text: string): number {
  return text.split(SENTENCE_END).filter((sentence) => sentence.trim()).length
}

/**
 * The word that holds an entry, or the entry alone. `words` are those of its block in their order; they lack the
 * blanks between them, so each is looked for in the block's text.
 */
export function findWord(chars: readonly OcrPageChar[], at: number, words: readonly string[]): IndexPair {
  const [blockStart, blockEnd] = findBlock(chars, at)
  const block = chars.slice(blockStart, blockEnd)
  const text = joinTexts(block)
  const entryOfUnit = block.flatMap((char, position) => Array<number>(char.text.length).fill(blockStart + position))
  let searchFrom = 0
  for (const word of words) {
    const offset = word ? text.indexOf(word, searchFrom) : -1
    if (offset < 0) continue
    searchFrom = offset + word.length
    const [first, last] = [entryOfUnit[offset], entryOfUnit[searchFrom - 1]]
    if (first <= at && at <= last) return [first, last + 1]
  }
  return [at, at + 1]
}

/** One entry of each line that stands in the column of `start`: those before it for -1, else itself and the rest. */
export function findColumn(chars: readonly OcrPageChar[], start: number, direction: number): number[] {
  const [x] = entryAt(chars, start).box
  const [from, to] = direction === -1 ? [0, start] : [start, chars.length]
  const column: number[] = []
  for (let index = from; index < to; index++) {
    const [left, , right] = chars[index].box
    if (Math.abs(left - x) < right - left && column.at(-1) !== index - 1) column.push(index)
  }
  return column
}

function entryAt(chars: readonly OcrPageChar[], index: number): OcrPageChar {
  const entry = chars[index]
  if (!entry) throw new RangeError(`The page has no recognised character ${index}`)
  return entry
}
