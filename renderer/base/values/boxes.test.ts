import { expect, test } from 'vitest'
import { checkBoxOverlap, expandBox } from './boxes'

test.each([
  { other: [9, 9, 20, 20], overlaps: true },
  { other: [10, 0, 20, 10], overlaps: false },
  { other: [0, 10, 10, 20], overlaps: false },
  { other: expandBox([9, 9, 20, 20], -2), overlaps: false },
  { other: expandBox([-9, -9, 0, 0], 1), overlaps: true },
])('[0, 0, 10, 10] and $other overlap: $overlaps', ({ other, overlaps }) => {
  expect(checkBoxOverlap([0, 0, 10, 10], other)).toBe(overlaps)
})
