const DIGITS_OF_YEAR_START = '00000101000000'

function formatInUtc(date: Date): string {
  return Number.isNaN(date.getTime()) ? '' : date.toISOString().slice(0, 19).replace('T', ' ')
}

/** "D:20240305143000+08'00'" gives "2024-03-05 14:30:00": the time on the author's clock, whatever its zone. */
export function convertPDFDateToStandardFormat(text = ''): string {
  const digits = /D:(\d+)/.exec(text)?.[1]
  if (!digits) return ''
  const whole = digits + DIGITS_OF_YEAR_START.slice(digits.length)
  return formatInUtc(new Date(whole.replace(/(....)(..)(..)(..)(..)(..).*/, '$1-$2-$3T$4:$5:$6Z')))
}

/** A W3C date and time, written in UTC. One without a zone is taken as UTC already. */
export function convertWordDateToStandardFormat(text = ''): string {
  const lacksZone = /T[\d:.]+$/.test(text)
  return formatInUtc(new Date(lacksZone ? `${text}Z` : text))
}
