/*
 * Checks the lookups over a page's recognised characters and the text read back from them. All
 * fixtures lie on one fixed grid, so the expected indexes can be counted by hand, provided the
 * textless entry that closes each line is counted too.
 */
import { expect, test } from 'vitest'
import {
  countSentences,
  findBlock,
  findColumn,
  findSentence,
  findWord,
  getCharIndexByPoint,
  type OcrTextBlock,
  readText,
  toPageChars,
} from './pageChars'

/** A block for each line, of characters 10 points square. Lines are 20 points apart. */
function pageOf(...lines: string[]) {
  // Spreading splits by code point, so 𠮷 becomes one entry although its length is 2.
  const toBlock = (str: string, line: number): OcrTextBlock => ({
    str,
    chars: [...str].map((text, at) => ({ text, box: [10 * at, 20 * line, 10 * at + 10, 20 * line + 10] })),
  })
  // The block without characters yields no entries, so the first line still starts at index 0.
  return toPageChars([{ str: 'not read' }, ...lines.map(toBlock)])
}

// Entries 0 to 3 are the first line with its end, 4 to 6 the second. At [-4, 22] both lines are in
// reach, but only the second spans that height, hence [4, 5].
test.each([
  { name: 'in a character', point: [15, 5], pair: [1, 1] },
  { name: "in a block's end", point: [31.5, 5], pair: [3, 3] },
  { name: 'below a character', point: [2, 12], pair: [0, 1] },
  { name: "beside the page's last entry", point: [24, 25], pair: [6, 6] },
  { name: 'only touching with its tolerance', point: [37, 5], pair: [-1, -1] },
  { name: 'beside a line, with the one above in reach', point: [-4, 22], tolerance: 15, pair: [4, 5] },
])('a point $name', ({ point: [x, y], tolerance = 5, pair }) => {
  expect(getCharIndexByPoint(pageOf('甲乙丙', '丁戊'), x, y, tolerance, tolerance)).toEqual(pair)
})

test('lines are joined as they are read: with a blank between words only', () => {
  expect(readText(pageOf('The seller shall bear', 'any loss of the pre-', 'paid goods.', '买方', '承担'))).toBe(
    'The seller shall bear any loss of the pre-paid goods.买方承担',
  )
})

test('a block ends at its own end, also with characters of two code units', () => {
  const chars = pageOf('𠮷𠮷野', '丁戊')
  expect([0, 3, 4].map((at) => findBlock(chars, at))).toEqual([
    [0, 3],
    [0, 3],
    [4, 6],
  ])
  expect(() => findBlock(chars, 7)).toThrow(RangeError)
})

// From 3 the walk goes back to the terminator at 1 and on to the one at 4. On a terminator both
// walks stop at once, which gives the empty [1, 1].
test.each([
  { at: 3, sentence: [1, 4] },
  { at: 0, sentence: [0, 1] },
  { at: 1, sentence: [1, 1] },
  { at: 5, sentence: [4, 6] },
  { at: 8, sentence: [7, 9] },
])('the sentence at $at', ({ at, sentence }) => {
  expect(findSentence(pageOf('甲。乙丙。丁', '戊己'), at)).toEqual(sentence)
})

// The ASCII exclamation mark ends no sentence, and the blank after the last terminator is not
// counted.
test('sentences are counted with and without a last terminator', () => {
  expect(['', '甲', '甲。', '甲；乙', 'A. B! 丙？ '].map(countSentences)).toEqual([0, 1, 1, 2, 2])
})

test.each([
  { name: 'after blanks', at: 11, word: [9, 12] },
  { name: 'that occurs twice', at: 6, word: [6, 8] },
  { name: 'after a character of two code units', at: 3, word: [3, 5] },
  { name: 'that is a blank', at: 5, word: [5, 6] },
])('a word $name', ({ at, word }) => {
  expect(findWord(pageOf('序', '𠮷to to 违约金'), at, ['𠮷', 'to', 'to', '', '违约金'])).toEqual(word)
})

// The second line is too short to reach x = 20, so it adds nothing.
test('a column has one entry of each line that reaches it', () => {
  const chars = pageOf('甲乙丙', '丁', '戊己庚', '辛壬癸')
  expect([findColumn(chars, 8, -1), findColumn(chars, 8, 1)]).toEqual([[2], [8, 12]])
})
