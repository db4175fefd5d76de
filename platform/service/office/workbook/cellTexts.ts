import type { CellObject } from '@e965/xlsx'
import { format, isDateFormat } from 'numfmt'

/** Excel counts with this many digits; what a program stores beyond them is noise. */
const SIGNIFICANT_DIGITS = 15
/** From the first day of the 1900 date system to that of the 1904 system. */
const DAYS_TO_1904 = 1462
const [YEAR_MONTH, MONTH_DAY, FULL_DATE] = ['yyyy"年"m"月"', 'm"月"d"日"', 'yyyy"年"m"月"d"日"']

/** The formats that a file names by number only and that the library lacks or shows in another way than Chinese Excel does. */
export const BUILT_IN_FORMATS: Record<number, string> = {
  5: '"¥"#,##0;"¥"-#,##0',
  6: '"¥"#,##0;"¥"-#,##0',
  7: '"¥"#,##0.00;"¥"-#,##0.00',
  8: '"¥"#,##0.00;"¥"-#,##0.00',
  14: 'yyyy/m/d',
  22: 'yyyy/m/d h:mm',
  27: YEAR_MONTH,
  28: MONTH_DAY,
  29: MONTH_DAY,
  30: 'm-d-yy',
  31: FULL_DATE,
  32: 'h"时"mm"分"',
  33: 'h"时"mm"分"ss"秒"',
  34: 'AM/PMh"时"mm"分"',
  35: 'AM/PMh"时"mm"分"ss"秒"',
  36: YEAR_MONTH,
  37: '#,##0;-#,##0',
  38: '#,##0;-#,##0',
  39: '#,##0.00;-#,##0.00',
  40: '#,##0.00;-#,##0.00',
  41: '_ * #,##0_ ;_ * -#,##0_ ;_ * "-"_ ;_ @_ ',
  42: '_ "¥"* #,##0_ ;_ "¥"* -#,##0_ ;_ "¥"* "-"_ ;_ @_ ',
  43: '_ * #,##0.00_ ;_ * -#,##0.00_ ;_ * "-"??_ ;_ @_ ',
  44: '_ "¥"* #,##0.00_ ;_ "¥"* -#,##0.00_ ;_ "¥"* "-"??_ ;_ @_ ',
  47: 'mm:ss.0',
  50: YEAR_MONTH,
  51: MONTH_DAY,
  52: YEAR_MONTH,
  53: MONTH_DAY,
  54: MONTH_DAY,
  55: 'AM/PMh"时"mm"分"',
  56: 'AM/PMh"时"mm"分"ss"秒"',
  57: YEAR_MONTH,
  58: MONTH_DAY,
}

/** A value as a pattern shows it; nothing where the pattern is not understood or cannot show the value. */
function formatted(pattern: string, value: unknown): string | undefined {
  try {
    return format(pattern, value, { dateErrorThrows: true }).trim()
  } catch {
    return undefined
  }
}

/** Whether a date's pattern says more than the date, such as a "before" or a "from". */
function hasWords(pattern: string): boolean {
  const written = pattern.replace(/("[^"]*"|\\.)|\[[^\]]*\]|[a-z]/gi, '$1')
  return /(?![年月日时分秒])\p{L}/u.test(written)
}

function numberTexts(stored: number, pattern: string, isFrom1904: boolean) {
  const number = Number(stored.toPrecision(SIGNIFICANT_DIGITS))
  const isDay = isDateFormat(pattern) && /[yd]/i.test(pattern.replace(/"[^"]*"|\[[^\]]*\]/g, ''))
  const value = isDay && isFrom1904 ? number + DAYS_TO_1904 : number
  const moment = isDay ? formatted('yyyy-mm-dd hh:mm:ss.000', value)?.replace(/\.000$/, '') : undefined
  return {
    text: formatted(pattern, value),
    exact: moment ?? String(number),
    isDate: moment !== undefined && !hasWords(pattern),
  }
}

/** What a cell shows, and its value in full. A formula counts by its stored value, without one by its text. */
export function cellTexts({ t: type, v: value, z, f: formula, w: written }: CellObject, isFrom1904: boolean) {
  const pattern = typeof z === 'string' ? z : 'General'
  const same = (text: string) => ({ text, exact: text })
  if (type === 'z' || value === undefined) return same(formula ? `=${formula}` : '')
  if (type === 'e') return same(written ?? '#N/A')
  if (typeof value === 'boolean') return same(value ? 'TRUE' : 'FALSE')

  const texts =
    typeof value === 'number'
      ? numberTexts(value, pattern, isFrom1904)
      : { text: formatted(pattern, String(value)), exact: String(value).trim() }
  // a format that hides the value must not hide it from the comparison
  return { ...texts, text: texts.text || texts.exact }
}
