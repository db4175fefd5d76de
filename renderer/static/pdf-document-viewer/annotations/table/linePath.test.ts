/*
 * Checks the SVG path of an inner line at position 25 and of length 130, with gaps in various
 * arrangements.
 */
import { expect, test } from 'vitest'
import { type LineGap, linePath } from './linePath'

/**
 * Pairs up the numbers: gaps(80, 120, 10, 40) gives [80, 120] and [10, 40].
 */
const gaps = (...ends: number[]) => ends.flatMap((start, i): LineGap[] => (i % 2 ? [] : [[start, ends[i + 1]]]))

// Gaps 10 to 40 and 20 to 60 count as one from 10 to 60.
test.each([
  { name: 'horizontal', dir: 'H', gaps: gaps(40, 80), path: 'M0 25 H40 M80 25 H130' },
  { name: 'vertical', dir: 'V', gaps: gaps(40, 80), path: 'M25 0 V40 M25 80 V130' },
  { name: 'gaps out of order', dir: 'H', gaps: gaps(80, 120, 10, 40), path: 'M0 25 H10 M40 25 H80 M120 25 H130' },
  { name: 'overlapping gaps', dir: 'H', gaps: gaps(10, 40, 20, 60), path: 'M0 25 H10 M60 25 H130' },
  { name: 'a gap inside another', dir: 'H', gaps: gaps(10, 60, 20, 40), path: 'M0 25 H10 M60 25 H130' },
] as const)('$name', ({ dir, gaps, path }) => {
  expect(linePath(dir, 25, 130, gaps)).toBe(path)
})
