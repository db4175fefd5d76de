import { expect, test } from 'vitest'
import { stripOffset } from './stripOffset'

test.each([
  { name: 'in sight: stays', top: 1300, inCenter: false, offset: 1000 },
  { name: 'above: to the top edge', top: 700, inCenter: false, offset: 700 },
  { name: 'below: to the bottom edge', top: 1900, inCenter: false, offset: 1320 },
  { name: 'centred', top: 1500, inCenter: true, offset: 1210 },
  { name: 'too near the start to be centred', top: 100, inCenter: true, offset: 0 },
])('$name', ({ top, inCenter, offset }) => {
  expect(stripOffset({ top, height: 20 }, { top: 1000, height: 600 }, inCenter)).toBe(offset)
})
