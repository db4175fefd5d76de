import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { expect, test } from 'vitest'
import { wholeSpan } from '../../documents/Span'
import type { Token } from '../../documents/Token'
import { isTypesetting } from './findEdits'

/** Two lines of text, of which each word and sign is a token. In points, 5 a letter. */
const read = (...lines: string[]): Token[] =>
  lines.flatMap((text, row) => {
    const line: LayoutLine = {
      box: [0, 14 * row, 5 * text.length, 14 * row + 10],
      direction: 0,
      fontSize: 10,
      chars: [],
    }
    return [...text.matchAll(/[\p{L}-]*\p{L}|-|[\d.]+/gu)].map(({ 0: word, index }) => ({
      text: word,
      spaceBefore: text[index - 1] === ' ',
      chars: [...word].map((letter, at) => {
        const left = 5 * (index + at)
        return { page: 0, line, text: letter, box: [left, 14 * row, left + 5, 14 * row + 10] }
      }),
    }))
  })

test.each([
  { left: ['battery-', 'powered'], right: ['battery-powered'], isSame: true },
  { left: ['battery-', 'powered'], right: ['battery powered'], isSame: false },
  { left: ['Meyer - Smith'], right: ['Meyer-Smith'], isSame: false },
  { left: ['307.00', '0'], right: ['307.000'], isSame: true },
  { left: ['12', '5'], right: ['125'], isSame: false },
])('$left and $right', ({ left, right, isSame }) => {
  const [a, b] = [read(...left), read(...right)].map(wholeSpan)
  expect(isTypesetting({ left: a, right: b })).toBe(isSame)
})
