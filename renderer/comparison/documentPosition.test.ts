import { expect, test } from 'vitest'
import { documentPosition } from './documentPosition'

const size = { headerHeight: 40, docHeight: 2440, pagesHeight: [1000, 600, 800], pageMargin: 10, scale: 1.5 }

test.each([
  { name: 'the top of the first page', size, page: 0, top: 0, expected: 50 },
  { name: 'below pages of different heights', size, page: 2, top: 30, expected: 40 + 1010 + 610 + 10 + 60 },
  {
    name: 'on a page with its own scale',
    size: { ...size, pagesScale: [1.5, 0.75] },
    page: 1,
    top: 30,
    expected: 1090,
  },
  { name: 'a page that only the other document has', size, page: 7, top: 0, expected: 2480 },
])('$name', ({ size, page, top, expected }) => {
  expect(documentPosition(size, page, top)).toBeCloseTo(expected)
})
