const DIGITS = '零一二三四五六七八九'
const UNITS = new Map([
  ['十', 10],
  ['百', 100],
])

/** "一百二十三" as 123, and "一二〇" as 120. */
export function readChineseNumber(text: string): number {
  let [sum, digits] = [0, 0]
  for (const char of text) {
    const unit = UNITS.get(char)
    if (unit) [sum, digits] = [sum + (digits || 1) * unit, 0]
    else digits = 10 * digits + Math.max(DIGITS.indexOf(char), 0)
  }
  return sum + digits
}
