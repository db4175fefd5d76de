/*
 * Pins down the limits of the geometry helpers: how much overlap counts as covered, what touching
 * means, and when character rects join into one line. The cases sit on either side of each default
 * tolerance, so changing a default breaks them.
 */
import { expect, test } from 'vitest'
import { getBoundingRect, isPointInRects, isRectCovered, isRectIntersecting, type Rect } from './geometry'
import { getInkListsBoundingRect, getInkPathData } from './ink'
import { alignRectsToLines, charRectsToLineRects } from './lineRects'

// Both shares must be exceeded, not just reached: 7 of 10 is exactly 0.7 and fails, and so does a
// height of 4 of 10 at 0.4.
test.each<[Rect, boolean]>([
  [[0, 0, 7, 10], false],
  [[0, 0, 7.1, 10], true],
  [[0, 0, 10, 4], false],
  [[0, 0, 10, 4.1], true],
  [[20, 20, 30, 30], false],
])('a square of 10 is covered by %j: %s', (cover, covered) => {
  expect(isRectCovered([0, 0, 10, 10], cover)).toBe(covered)
})

test('rects that only touch do not intersect, but a point just outside one still hits it', () => {
  expect(isRectIntersecting([0, 0, 10, 10], [10, 0, 20, 10])).toBe(false)
  expect(isRectIntersecting([0, 0, 10, 10], [9, 9, 20, 20])).toBe(true)
  expect(isPointInRects([11, 5], [[0, 0, 10, 10]])).toBe(true)
  expect(isPointInRects([11.5, 5], [[0, 0, 10, 10]])).toBe(false)
})

test('bounds take corners in any order and do not reach to the origin', () => {
  expect(getBoundingRect([])).toEqual([0, 0, 0, 0])
  expect(getBoundingRect([[30, 40, 10, 20]])).toEqual([10, 20, 30, 40])
  expect(getInkListsBoundingRect([[{ x: 5, y: 9 }], [{ x: 8, y: 2 }]])).toEqual([5, 2, 8, 9])
})

test('a stroke of one point is drawn as a dot', () => {
  expect(getInkPathData([{ x: 1, y: 2 }])).toBe('M 1 2 L 1 2')
})

/**
 * A character box 10 points high; `width` is a distance, not a right edge, so `char(17)` spans 17
 * to 27.
 */
const char = (left: number, top = 0, width = 10): Rect => [left, top, left + width, top + 10]

// The gap runs from one right edge to the next left edge: 17 - 10 = 7 still joins, 18 - 10 = 8
// does not.
test.each([
  { name: '7 points apart: one rect', chars: [char(0), char(17)], lines: [char(0, 0, 27)] },
  { name: '8 points apart: two', chars: [char(0), char(18)], lines: [char(0), char(18)] },
  { name: 'on the next line', chars: [char(0), char(10, 3.01)], lines: [char(0), char(10, 3.01)] },
  { name: 'too narrow to show', chars: [char(0, 0, 1.5), char(0, 20, 1.9)], lines: [char(0, 20, 1.9)] },
])('characters $name', ({ chars, lines }) => {
  expect(charRectsToLineRects(chars)).toEqual(lines)
})

// Each rect is compared with the one before it, not with the first, so tops of 0, 2 and 4 stay
// together although the ends differ by 4, more than the tolerance of 3.
test('a line that drifts stays one line of one height', () => {
  const aligned = alignRectsToLines([char(0), char(10, 2), char(20, 4)])
  expect(aligned).toEqual([0, 10, 20].map((left) => [left, 0, left + 10, 14]))
})
