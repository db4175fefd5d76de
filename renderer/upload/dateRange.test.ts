import { expect, onTestFinished, test, vi } from 'vitest'
import { getFirstDayOfMonthTimestamp, getLastDayOfMonthTimestamp, setDatePickRangeByDays } from './dateRange'

const at = (localTime: string) => new Date(localTime).getTime() / 1000

test('a month runs from its first to its last second, in a leap year too', () => {
  expect(getFirstDayOfMonthTimestamp(at('2024-02-01T00:00:00'))).toBe(at('2024-02-01T00:00:00'))
  expect(getLastDayOfMonthTimestamp(at('2024-02-10T12:30:00'))).toBe(at('2024-02-29T23:59:59'))
})

test('a range counts calendar days across the change to summer time', () => {
  vi.stubEnv('TZ', 'America/New_York')
  vi.setSystemTime(new Date('2024-03-11T00:30:00'))
  onTestFinished(() => void vi.useRealTimers().unstubAllEnvs())
  expect(setDatePickRangeByDays(7)).toEqual([at('2024-03-04T00:00:00'), at('2024-03-11T23:59:59')])
})
