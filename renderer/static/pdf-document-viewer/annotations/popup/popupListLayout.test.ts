import { expect, test } from 'vitest'
import { getWantedPosition, sortCards, splitColumns, stackCards } from './popupListLayout'

test.each([
  { name: 'far apart: beside their annotations', wanted: [100, 300], anchor: 0, tops: [100, 300] },
  { name: 'none open: below the bar, then pushed down', wanted: [0, 0, 500], anchor: 0, tops: [60, 120, 500] },
  { name: 'the open one holds its place', wanted: [200, 200, 200], anchor: 1, tops: [140, 200, 260] },
  { name: 'those above give way even beyond the top', wanted: [10, 20, 30], anchor: 2, tops: [-60, 0, 60] },
  { name: 'those far above stack downward', wanted: [100, 100, 900], anchor: 2, tops: [100, 160, 900] },
])('$name', ({ wanted, anchor, tops }) => {
  expect(
    stackCards(
      wanted.map((top) => ({ top, height: 50 })),
      anchor,
    ),
  ).toEqual(tops)
})

test('cards run down each row of pages, and from left to right', () => {
  const card = (name: string, alignAnnotPageNumber: number, belowMiddle: number, left = 0) => ({
    name,
    alignAnnotPageNumber,
    belowMiddle,
    pagePos: { top: 0, left },
  })
  const cards = [card('e', 3, -90), card('d', 1, 70), card('b', 1, 50, 80), card('c', 2, 50, 80), card('a', 2, 50, 20)]
  const sorted = sortCards(cards, { rowOf: (pageNumber) => Math.ceil(pageNumber / 2) })
  expect(sorted.map(({ name }) => name)).toEqual(['a', 'b', 'c', 'd', 'e'])
})

test('a card does not reach into the next page while its own still has an earlier zoom', () => {
  const pages = { positions: [{ top: 10, height: 400, right: 0 }], rowOf: () => 1, scrollsSideways: false }
  expect(getWantedPosition({ alignAnnotPageNumber: 1, pagePos: { top: 900, left: 0 } }, pages).top).toBe(410)
})

test.each([
  { name: 'beside wide pages, the cards of each stand by themselves', width: 300, columns: [[1, 1], [2], [4]] },
  { name: 'beside narrow pages, cards make room for those of the next', width: 200, columns: [[1, 1, 2], [4]] },
])('$name', ({ width, columns }) => {
  const positions = [1, 2, 3, 4].map((pageNumber) => ({ top: 0, height: 400, right: pageNumber * width }))
  const pages = { positions, rowOf: (pageNumber: number) => pageNumber, scrollsSideways: true }
  const cards = [1, 1, 2, 4].map((alignAnnotPageNumber) => ({ alignAnnotPageNumber, pagePos: { top: 50, left: 0 } }))
  const split = splitColumns(cards, pages)
  expect(split.map((column) => column.map((card) => card.alignAnnotPageNumber))).toEqual(columns)
})
