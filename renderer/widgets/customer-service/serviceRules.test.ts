import { expect, test } from 'vitest'
import { isDuringTime } from './serviceRules'

test.each([
  ['2026-03-02T09:29:59+08:00', false],
  ['2026-03-02T09:30:00+08:00', true],
  ['2026-03-06T18:29:59+08:00', true],
  ['2026-03-06T18:30:00+08:00', false],
  ['2026-03-07T12:00:00+08:00', false],
  ['2026-03-01T18:00:00-08:00', true],
  ['2026-03-02T12:00:00Z', false],
])('the staff works at %s: %s', (time, works) => {
  expect(isDuringTime(new Date(time))).toBe(works)
})
