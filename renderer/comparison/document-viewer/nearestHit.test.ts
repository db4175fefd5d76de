import { expect, test } from 'vitest'
import { nearestHit } from './nearestHit'

test.each([
  { name: 'the first on the page itself', pages: [0, 4, 4, 9], page: 4, index: 1 },
  { name: 'the nearer one, though it comes later', pages: [0, 7], page: 5, index: 1 },
  { name: 'of two as near, the earlier', pages: [3, 7], page: 5, index: 0 },
  { name: 'no hits', pages: [], page: 5, index: 0 },
])('$name', ({ pages, page, index }) => {
  expect(
    nearestHit(
      pages.map((each) => ({ page: each })),
      page,
    ),
  ).toBe(index)
})
