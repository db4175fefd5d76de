/*
 * Checks the size of the box around a turned 100 × 50 box, and that the inverse leads back to it.
 */
import { expect, test } from 'vitest'
import { rotatedBoundingSize, unrotatedSize } from './rotatedSizes'

test.each([
  { angles: [0, 180, -180], width: 100, height: 50 },
  { angles: [90, -90, 270], width: 50, height: 100 },
  { angles: [30, -30, 150, 210, 330, 390], width: 111.6, height: 93.3 },
])('100 × 50 turned by $angles needs $width × $height, and back', ({ angles, width, height }) => {
  // Within 0.05, since the sizes in the table are rounded: at 30 degrees the width is 86.6 + 25 =
  // 111.6.
  const near = (w: number, h: number) => ({ width: expect.closeTo(w, 1), height: expect.closeTo(h, 1) })
  for (const angle of angles) {
    expect(rotatedBoundingSize(100, 50, angle)).toEqual(near(width, height))
    expect(unrotatedSize(width, height, angle)).toEqual(near(100, 50))
  }
})
