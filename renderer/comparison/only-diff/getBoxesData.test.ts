import { expect, test } from 'vitest'
import type { Rect } from '@/session/protocol/DiffRecord'
import { getBoxesData } from './getBoxesData'

// With its margin the block is 204 points wide, so a point is two pixels.
test.each<{ name: string; box: Rect; shown: object[] }>([
  { name: 'in the corner', box: [100, 50, 110, 60], shown: [{ left: 4, top: 4, width: 20, height: 20 }] },
  { name: 'begun before the block', box: [90, 40, 110, 60], shown: [{ left: 0, top: 0, width: 24, height: 24 }] },
  { name: 'the place of an insertion', box: [300, 50, 300, 60], shown: [{ left: 404, top: 4, width: 0, height: 20 }] },
  { name: 'in the block above', box: [100, 10, 110, 20], shown: [] },
  { name: 'in the next column', box: [320, 50, 330, 60], shown: [] },
])('a box $name', ({ box, shown }) => {
  expect(getBoxesData([box], [100, 50, 300, 80], 408)).toEqual(shown)
})
