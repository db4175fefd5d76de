/*
 * Checks quarter turns of rects, points, grid cells and grid lines on a page of 600 by 800, whose
 * unequal sides expose a mix-up of width and height.
 */
import { expect, test } from 'vitest'
import type { Rect } from './geometry'
import { rotateGridPoints, rotateLinePositions, rotatePoint, rotateRect } from './rotation'

const page = (rotation: number) => ({ width: 600, height: 800, rotation })

// By 90 the new x runs from 800 - 80 = 720 to 800 - 50 = 750, and the old x becomes y. 450 leaves
// one quarter turn, 360 none.
test.each<[number, Rect]>([
  [90, [720, 100, 750, 200]],
  [180, [400, 720, 500, 750]],
  [270, [50, 400, 80, 500]],
  [360, [100, 50, 200, 80]],
  [450, [720, 100, 750, 200]],
])('a rect goes into the page turned by %i and back', (rotation, turned) => {
  expect(rotateRect(page(rotation), [100, 50, 200, 80])).toEqual(turned)
  expect(rotateRect(page(-rotation), turned)).toEqual([100, 50, 200, 80])
})

test('a point goes into the turned page and back', () => {
  expect(rotatePoint(page(90), [100, 50])).toEqual([750, 100])
  expect(rotatePoint(page(-90), [750, 100])).toEqual([100, 50])
})

test.each([
  [90, [0, 1]],
  [180, [1, 2]],
  [-90, [2, 0]],
])('the first cell of 2 rows and 3 columns, turned by %i', (rotation, cell) => {
  expect(rotateGridPoints([[[0, 0]]], 2, 3, rotation)).toEqual([[cell]])
})

// Here the box is the one in which the positions are given, even for a negative turn: -90 from 'V'
// mirrors in the width, 600 - 300 = 300 and 600 - 100 = 500.
test.each([
  [90, 'H', [500, 700]],
  [90, 'V', [100, 300]],
  [-90, 'H', [100, 300]],
  [-90, 'V', [300, 500]],
  [180, 'V', [300, 500]],
] as const)('grid lines turned by %i from %s', (rotation, direction, positions) => {
  expect(rotateLinePositions(page(rotation), [100, 300], direction)).toEqual(positions)
})
