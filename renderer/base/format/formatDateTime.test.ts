import { expect, test } from 'vitest'
import { formatDateTime } from './formatDateTime'

const milliseconds = new Date(2024, 0, 5, 3, 4, 9).getTime()

test.each([milliseconds, milliseconds / 1000, milliseconds / 1000 + 0.75])('%d is written as local time', (time) => {
  expect(formatDateTime(time)).toBe('2024-01-05 03:04:09')
})

test.each(['1704423849', null, undefined])('%j is no time', (time) => {
  expect(formatDateTime(time)).toBe('')
})
