import { expect, test } from 'vitest'
import { tokenizeNode } from '../documents/tokenize'
import { joinGroupedNumbers } from './joinGroupedNumbers'

test.each([
  { what: 'accounts', isOne: true, texts: ['6222 0243 0100 1234 567', '1902 2010 0100 1234', '1200 2400 0100 5678'] },
  { what: 'mobile numbers', isOne: true, texts: ['138 5176 5432', '130 0250 6610'] },
  { what: 'an identity card', isOne: true, texts: ['320102 19800101 1234'] },
  { what: 'years', isOne: false, texts: ['2019 2020 2021 2022'] },
  { what: 'sizes', isOne: false, texts: ['1200 2400 3600 4800', '1500 1800 1250 900'] },
  { what: 'an amount', isOne: false, texts: ['1 250 000', '5000 0000'] },
])('$what in groups as one word: $isOne', ({ isOne, texts }) => {
  const wordsIn = (text: string) => joinGroupedNumbers({ tokens: tokenizeNode(1, [{ text }]) }).tokens
  expect(texts.map((text) => wordsIn(`共 ${text}。`).length === 3)).toEqual(texts.map(() => isOne))
  if (isOne) expect(wordsIn(texts[0])[0]).toMatchObject({ text: texts[0], node: { from: 0, to: texts[0].length } })
})

test('numbers in two paragraphs of a cell are not joined', () => {
  const tokens = ['6222 0243', ' 0100 1234'].flatMap((text, node) => tokenizeNode(node, [{ text }]))
  expect(joinGroupedNumbers({ tokens }).tokens).toHaveLength(4)
})
