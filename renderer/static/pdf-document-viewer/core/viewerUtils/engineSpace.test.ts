/*
 * Checks that PDF date strings carry the sign, hours and minutes of the zone, with
 * `getTimezoneOffset` mocked so that the machine's own zone does not matter.
 */
import { expect, test, vi } from 'vitest'
import { toPdfDateString } from './engineSpace'

test.each([
  [-480, "+08'00'"],
  [300, "-05'00'"],
  [0, "+00'00'"],
  [-345, "+05'45'"],
  [210, "-03'30'"],
])('a date %i minutes behind universal time ends in %s', (minutesBehind, zone) => {
  const offset = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(minutesBehind)
  expect(toPdfDateString(new Date(2024, 1, 3, 0, 5, 6).getTime())).toBe(`D:20240203000506${zone}`)
  offset.mockRestore()
})
