import { expect, test } from 'vitest'
import { emailChecked, reachesMinimum, taxChecked } from './validation'

test('a tax number has 15, 17, 18 or 20 capitals and digits', () => {
  const lengths = Array.from({ length: 22 }, (_, length) => length)
  expect(lengths.filter((length) => taxChecked('1'.repeat(length)))).toEqual([15, 17, 18, 20])
  expect(['1230000012300000AB', '1230000012300000Ab'].map(taxChecked)).toEqual([true, false])
})

test.each([
  ['a.b+c@mail-1.example.cn', true],
  ['请发到 a@b.cn 谢谢', true],
  ['a@b', false],
  ['a.@b.cn', false],
  ['a@b-.cn', false],
])('%s holds an address: %s', (text, holds) => {
  expect(emailChecked(text)).toBe(holds)
})

test.each([
  { amounts: [0.1, 0.7], minimum: 0.8, reaches: true },
  { amounts: [9.99], minimum: 10, reaches: false },
  { amounts: [], minimum: undefined, reaches: false },
  { amounts: [1], minimum: undefined, reaches: true },
])('$amounts reach $minimum: $reaches', ({ amounts, minimum, reaches }) => {
  expect(
    reachesMinimum(
      amounts.map((amount) => ({ amount })),
      minimum,
    ),
  ).toBe(reaches)
})
