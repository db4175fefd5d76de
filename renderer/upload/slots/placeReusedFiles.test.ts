import { expect, test } from 'vitest'
import { placeReusedFiles } from './placeReusedFiles'

test.each<{ keys: (1 | 2)[]; slots: string }>([
  { keys: [], slots: '--' },
  { keys: [1], slots: 'a-' },
  { keys: [2], slots: '-a' },
  { keys: [2, 1], slots: 'ba' },
  { keys: [1, 1], slots: 'ab' },
  { keys: [2, 2], slots: 'ab' },
])('picks from the sides $keys stand as $slots', ({ keys, slots }) => {
  const placed = placeReusedFiles(keys.map((key, index) => ({ key, name: 'ab'[index] })))
  expect(placed.map((pick) => pick?.name ?? '-').join('')).toBe(slots)
})
