/*
 * Checks how a paragraph's characters are parted into lines, and which lines are found around a
 * given index.
 */
import type { Rect } from '@viewer/core/viewerUtils'
import { expect, test } from 'vitest'
import { groupParagraphLines } from './groupParagraphLines'

/**
 * The last row has no box: its character must still count in the line's text and indexes.
 */
const rows: [text: string, ...rects: Rect[]][] = [
  ['a', [0, 2, 5, 10]],
  ['B', [5, 0, 12, 10]],
  [' ', [12, 0, 12, 10]],
  ['c', [0, 15, 5, 23]],
  ['\n'],
]
/**
 * Indexes start at 10, so a page index cannot pass for a position in the array.
 */
const chars = rows.map(([text, ...rects], at) => ({ index: 10 + at, text, rects, isBreak: text === ' ' }))

test('a break ends its line, and a character without a box leaves the outline alone', () => {
  expect(groupParagraphLines(0, chars).lines).toEqual([
    { indexes: [10, 12], text: 'aB ', lineOutline: [0, 0, 12, 10] },
    { indexes: [13, 14], text: 'c\n', lineOutline: [0, 15, 5, 23] },
  ])
})

// Character 12 is the break itself and still belongs to the line it ends. No line holds 99, so the
// first one is current.
test.each([
  { index: 12, texts: [undefined, 'aB ', 'c\n'] },
  { index: 13, texts: ['aB ', 'c\n', undefined] },
  { index: 99, texts: [undefined, 'aB ', 'c\n'] },
])('the lines around character $index', ({ index, texts }) => {
  const { preLine, currentLine, nextLine } = groupParagraphLines(index, chars)
  expect([preLine?.text, currentLine?.text, nextLine?.text]).toEqual(texts)
})
