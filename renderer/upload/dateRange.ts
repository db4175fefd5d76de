import dayjs from 'dayjs'

// Times are Unix times in whole seconds; days and months are those of the local calendar.

/** The times of day that the first and the last day of a picked range get. */
export const TIME_FORMAT_START = '00:00:00'
export const TIME_FORMAT_END = '23:59:59'

/** From the first second of the first day to the last second of the last one. These two are in milliseconds. */
export function coverWholeDays([first, last]: readonly number[]): [start: number, end: number] {
  const at = (day: number, time: string) => dayjs(dayjs(day).format(`YYYY-MM-DDT${time}`)).valueOf()
  return [at(first, TIME_FORMAT_START), at(last, TIME_FORMAT_END)]
}

export function getFirstDayOfMonthTimestamp(seconds: number): number {
  return dayjs.unix(seconds).startOf('month').unix()
}

export function getLastDayOfMonthTimestamp(seconds: number): number {
  return dayjs.unix(seconds).endOf('month').unix()
}

/** From the start of the day `days` days ago to the end of today. */
export function setDatePickRangeByDays(days: number): [start: number, end: number] {
  const now = dayjs()
  return [now.subtract(days, 'day').startOf('day').unix(), now.endOf('day').unix()]
}
