/*
 * Checks both formatters around the borders, where the exact border value already takes the larger
 * unit.
 */
import { expect, test } from 'vitest'
import { formatSize, formatSpeed } from './formatSize'

test.each([
  [1023, '1023 B', '1023.00 B/s'],
  [1024, '1.00 KB', '1.00 KB/s'],
  [1_048_576, '1.00 MB', '1.00 MB/s'],
])('%i bytes read %s, and as a speed %s', (bytes, size, speed) => {
  expect([formatSize(bytes), formatSpeed(bytes)]).toEqual([size, speed])
})
