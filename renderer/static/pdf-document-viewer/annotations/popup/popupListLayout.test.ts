import { expect, test } from 'vitest'
import { sortCards, stackCards } from './popupListLayout'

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

test('cards run down the document, then from left to right, even when a page still has an earlier zoom', () => {
  const positions = [0, 410].map((top) => ({ top, height: 400, right: 0 }))
  const pages = { positions, rowOf: (pageNumber: number) => pageNumber, scrollsSideways: false }
  const card = (name: string, page: number, top: number, left = 0) => ({
    name,
    alignAnnotPageNumber: page,
    pagePos: { top, left },
  })
  const cards = [card('e', 2, 5), card('d', 1, 900), card('b', 1, 50, 80), card('c', 1, 50, 80), card('a', 1, 50, 20)]
  expect(sortCards(cards, pages).map(({ name }) => name)).toEqual(['a', 'b', 'c', 'd', 'e'])
})
