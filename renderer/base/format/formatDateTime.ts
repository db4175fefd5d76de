/** Seconds since 1970 have at most this many digits until the year 2286; milliseconds have more. */
const SECONDS_DIGITS = 10

/** Local "YYYY-MM-DD HH:mm:ss" of a time in seconds or milliseconds; the empty text for anything but a number. */
export function formatDateTime(time: unknown): string {
  if (typeof time !== 'number') return ''
  const whole = Math.floor(time)
  const date = new Date(String(whole).length <= SECONDS_DIGITS ? whole * 1000 : whole)
  const two = (field: number) => String(field).padStart(2, '0')
  const day = `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`
  return `${day} ${two(date.getHours())}:${two(date.getMinutes())}:${two(date.getSeconds())}`
}
