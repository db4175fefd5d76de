import { expect, test } from 'vitest'
import { sidewaysShift } from './sidewaysShift'

test.each([
  { name: 'inside its band', side: 'left', left: 20, right: 440, shift: 0 },
  { name: 'out on the left', side: 'left', left: -30, right: 100, shift: -40 },
  { name: 'under the strip', side: 'left', left: 400, right: 470, shift: 20 },
  { name: 'wider than the band: its start is shown', side: 'right', left: 600, right: 1500, shift: 50 },
  { name: 'beyond the window', side: 'right', left: 950, right: 1050, shift: 60 },
] as const)('$name', ({ side, left, right, shift }) => {
  expect(sidewaysShift(side, { left, right }, 1000)).toBe(shift)
})
