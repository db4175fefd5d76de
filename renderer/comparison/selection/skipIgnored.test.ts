import { expect, test } from 'vitest'
import { skipIgnored } from './skipIgnored'

const list = Array.from({ length: 8 }, (_, index) => ({ id: index + 10 }))

test.each([
  { name: 'forward over two', from: 3, to: 4, ignored: [14, 15], found: 6 },
  { name: 'backward over two', from: 6, to: 5, ignored: [14, 15], found: 3 },
  { name: 'the last is taken though ignored', from: 5, to: 6, ignored: [16, 17], found: 7 },
  { name: 'so is the first', from: 2, to: 1, ignored: [10, 11], found: 0 },
  { name: 'from no selection', from: -1, to: 0, ignored: [10], found: 1 },
  { name: 'the current one stays', from: 4, to: 4, ignored: [14], found: 4 },
])('$name', ({ from, to, ignored, found }) => {
  expect(skipIgnored(list, to, from, ignored)).toBe(found)
})
