import type { Box, LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { expect, test } from 'vitest'
import { wholeSpan } from '../../documents/Span'
import type { Token } from '../../documents/Token'
import { tokenizeNode } from '../../documents/tokenize'
import { findEdits, isTypesetting } from './findEdits'

/** Lines of text, of which each word and sign is a token. In points, 5 a letter. "↑" begins a line of smaller type. */
const read = (...lines: string[]): Token[] =>
  lines.flatMap((own, row) => {
    const [text, fontSize] = own.startsWith('↑') ? [own.slice(1), 6] : [own, 10]
    const boxAt = (from: number, to: number): Box => [5 * from, 14 * row, 5 * to, 14 * row + 10]
    const chars = [...text].map((letter, at) => ({
      text: letter,
      box: boxAt(at, at + 1),
      fontSize,
      direction: 0 as const,
      source: at,
    }))
    const line: LayoutLine = { box: boxAt(0, text.length), direction: 0, fontSize, chars }
    return [...text.matchAll(/[\p{L}\u00ad-]*\p{L}|-?[\d.]+|-/gu)].map(({ 0: word, index }) => ({
      text: word,
      spaceBefore: text[index - 1] === ' ',
      chars: chars.slice(index, index + word.length).map((char) => ({ ...char, page: 0, line })),
    }))
  })

test.each([
  { left: ['battery-', 'powered'], right: ['battery-powered'], isSame: true },
  { left: ['battery-', 'powered'], right: ['battery powered'], isSame: false },
  { left: ['Meyer - Smith'], right: ['Meyer-Smith'], isSame: false },
  // read as one word where its line ends
  { left: ['on\u00adand off-site'], right: ['on- and off-site'], isSame: true },
  { left: ['on-', 'and off-site'], right: ['on- and off-site'], isSame: true },
  { left: ['on-and off-site'], right: ['on- and off-site'], isSame: false },
  { left: ['on and off-site'], right: ['on- and off-site'], isSame: false },
  { left: ['re\u00adsign'], right: ['resign'], isSame: true },
  { left: ['re-sign'], right: ['resign'], isSame: false },
  { left: ['A-', '4'], right: ['A-4'], isSame: true },
  { left: ['A-', '4'], right: ['A -4'], isSame: false },
  { left: ['A-', '4'], right: ['A4'], isSame: false },
  { left: ['307.00', '0'], right: ['307.000'], isSame: true },
  { left: ['12', '5'], right: ['125'], isSame: false },
])('$left and $right', ({ left, right, isSame }) => {
  const [a, b] = [read(...left), read(...right)].map(wholeSpan)
  expect(isTypesetting({ left: a, right: b })).toBe(isSame)
})

test('a rating and its change stand in two cells: "BBB-" and "5" is another text than "BBB" and "-5"', () => {
  const [left, right] = [read('BBB-', '5'), read('BBB', '-5')].map(wholeSpan)
  const cellEnds = [left.within[1], right.within[0]]
  expect(isTypesetting({ left, right }, (before) => cellEnds.includes(before))).toBe(false)
})

const raised = (text: string) => ({ text, styles: ['raised' as const] })
const NOTES = [
  ...tokenizeNode(1, [raised('1'), { text: ' Net' }]),
  ...tokenizeNode(2, [raised('2'), { text: ' Gross' }]),
]
test.each([
  { name: 'the same notes', word: NOTES, lines: ['1 Net', '2 Gross'], edits: 0 },
  { name: 'an endnote', word: tokenizeNode(1, [raised('ii'), { text: ' Net' }]), lines: ['ii Net'], edits: 0 },
  { name: 'another number', word: NOTES, lines: ['1 Net', '3 Gross'], edits: 1 },
  {
    name: 'an exponent where a line breaks',
    word: tokenizeNode(1, [{ text: '90 m' }, raised('2'), { text: ' Gross' }]),
    lines: ['90 m', '2 Gross'],
    edits: 1,
  },
  {
    name: 'that of a note alone on the next line',
    word: tokenizeNode(1, [{ text: 'Price' }, raised('2')]),
    lines: ['Price', '↑2'],
    edits: 0,
  },
  {
    name: 'a number alone on the next line, as large as the text',
    word: tokenizeNode(1, [{ text: 'Price' }, raised('2')]),
    lines: ['Price', '2'],
    edits: 1,
  },
  {
    name: 'an exponent alone on the next line',
    word: tokenizeNode(1, [{ text: '10' }, raised('2')]),
    lines: ['10', '↑2'],
    edits: 1,
  },
])('Word raises the numbers of notes, a print does not: $name', ({ word, lines, edits }) => {
  expect(findEdits(word, read(...lines))).toHaveLength(edits)
})

test.each([
  { left: '2021-05-05', right: ['2021-', '05-05'], edits: 0 },
  { left: '2021-05-05', right: ['2021-', '05-06'], edits: 1 },
  { left: '2021-05-05 and 07', right: ['2021-', '05-05 and 08'], edits: 1 },
])('a date whose line breaks: $left and $right', ({ left, right, edits }) => {
  expect(findEdits(read(left), read(...right))).toHaveLength(edits)
})
