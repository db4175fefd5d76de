import { expect, test } from 'vitest'
import { fixStatusText, formatCommits, formatDate, middleEllipsis } from './testDatasetFormat'

const NOON = new Date(2026, 2, 5, 12).getTime()

test.each([
  ['2026-03-05T23:30:00Z', '2026-03-05'],
  [NOON, '2026-03-05'],
  [String(NOON / 1000), '2026-03-05'],
  [0, '-'],
  ['yesterday', '-'],
  [1e20, '-'],
])('the date of %s is %s', (value, date) => {
  expect(formatDate(value)).toBe(date)
})

test.each([
  ['123456789012345678', '123456789012345678'],
  ['1234567890123456789', '12345678..23456789'],
  ['', '-'],
])('the name %s is shown as %s', (name, shown) => {
  expect(middleEllipsis(name)).toBe(shown)
})

test('commits are shortened, and what is missing or unknown does not pass for something else', () => {
  expect([formatCommits(['a'.repeat(40), 'b'.repeat(40)]), formatCommits([]), formatCommits(null)]).toEqual([
    'aaaaaaaa, bbbbbbbb',
    '-',
    '-',
  ])
  expect(['unfixed', 'toString', undefined].map(fixStatusText)).toEqual(['未修复', 'toString', '-'])
})
