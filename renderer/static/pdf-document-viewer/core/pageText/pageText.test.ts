import { expect, test } from 'vitest'
import type { Rect } from '../viewerUtils'
import { type CharInfo, repairSpaceRect, toEachCharInfos } from './charInfos'
import { groupElementsByPage } from './groupElementsByPage'
import { isPastCharMiddle } from './isPastCharMiddle'

const chars = (...list: [text: string, rect?: Rect][]): CharInfo[] =>
  list.map(([text, rect], index) => ({ index, text, rects: rect ? [rect] : [] }))

test.each<{ name: string; left: number; next: [string, Rect?]; widened: Rect }>([
  { name: 'fills the gap', left: 25, next: ['b', [40, 101, 50, 111]], widened: [21, 100, 39, 110] },
  { name: 'stays on its line', left: 20.5, next: ['b', [40, 103, 50, 111]], widened: [20.5, 100, 27, 110] },
  { name: 'leaves the gap to a second space', left: 25, next: [' ', [40, 100, 42, 110]], widened: [21, 100, 27, 110] },
  { name: 'bears a neighbour without a box', left: 25, next: ['b'], widened: [21, 100, 27, 110] },
])('a space $name', ({ left, next, widened }) => {
  const [, space] = repairSpaceRect(chars(['a', [10, 100, 20, 110]], [' ', [left, 100, 27, 110]], next))
  expect(space.rects).toEqual([widened])
})

test('an empty character before a lower line is a break; other empty ones take no place in the text', () => {
  const infos = toEachCharInfos(
    chars(['a'], ['', [100, 10, 102, 20]], ['b', [10, 30, 20, 40]], ['\n'], ['c'], ['', [30, 30, 32, 40]]),
  )
  expect(infos.map((info) => [info.text, info.lineNumber, info.charIdx, info.isBreak, info.isValidChar])).toEqual([
    ['a', 1, 0, false, true],
    [' ', 1, 1, true, true],
    ['b', 2, 2, false, true],
    ['\n', 2, 3, false, false],
    ['c', 2, 3, false, true],
    ['', 2, 4, false, false],
  ])
})

test('a line that breaks at a space of the page has no second one', () => {
  const infos = toEachCharInfos(chars(['a'], [' ', [20, 10, 20, 20]], ['', [21, 10, 22, 20]], ['b', [10, 30, 20, 40]]))
  expect(infos.map((info) => [info.text, info.lineNumber, info.charIdx, info.isBreak])).toEqual([
    ['a', 1, 0, false],
    ['', 1, 1, false],
    [' ', 1, 1, true],
    ['b', 2, 2, false],
  ])
})

test.each([
  [106, true],
  [105, false],
  [125, false],
])('x = %i puts the caret after the character from 100 to 110: %s', (x, after) => {
  expect(isPastCharMiddle([100, 200, 110, 212], [x, 205], 10, 10)).toBe(after)
})

const ACCENT: Rect = [104, 200, 106, 212]
test.each<{ name: string; following: Rect[]; y?: number; after: boolean }>([
  { name: 'the left half of a Latin letter', following: [ACCENT, [110, 200, 120, 212]], after: false },
  { name: 'the left half of an Arabic letter', following: [ACCENT, [90, 200, 100, 212]], after: true },
  { name: 'the left half of the last letter before a lower line', following: [[10, 220, 20, 232]], after: false },
  { name: 'the lower half of a letter in a vertical line', following: [[100, 212, 110, 224]], y: 209, after: true },
  { name: 'the upper half of one in a line that runs up', following: [[100, 188, 110, 200]], after: true },
])('$name puts the caret after it: $after', ({ following, y = 205, after }) => {
  expect(isPastCharMiddle([100, 200, 110, 212], [102, y], 10, 10, following)).toBe(after)
})

test('elements are grouped in the order of their pages, up to the first without a page', async () => {
  const groups = await groupElementsByPage([3, 3, 2, -1, 1].map((page, index) => ({ page, index })))
  expect(groups.map((group) => group.map(({ pageNumber, index }) => `${pageNumber}:${index}`))).toEqual([
    ['4:0', '4:1'],
    ['3:2'],
  ])
})
