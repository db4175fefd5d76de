const ROMAN: [value: number, letters: string][] = [
  [1000, 'M'],
  [900, 'CM'],
  [500, 'D'],
  [400, 'CD'],
  [100, 'C'],
  [90, 'XC'],
  [50, 'L'],
  [40, 'XL'],
  [10, 'X'],
  [9, 'IX'],
  [5, 'V'],
  [4, 'IV'],
  [1, 'I'],
]
/** From here on every format gives way to digits: a file may start its count anywhere. */
const MOST_SPELT = 10_000

function roman(number: number): string {
  const [value, letters] = ROMAN.find(([value]) => value <= number) ?? []
  return value ? letters + roman(number - value) : ''
}

/** After Z come AA, BB, CC. */
const letters = (number: number) => String.fromCharCode(65 + ((number - 1) % 26)).repeat(Math.ceil(number / 26))

const digitByDigit = (digits: string) => (number: number) => String(number).replace(/\d/g, (digit) => digits[+digit])

function spelt(number: number, digits: string, units: string): string {
  const places = [...String(number)]
    .reverse()
    .map((digit, place) => digits[+digit] + (+digit && place ? units[place - 1] : ''))
  return places.reverse().join('').replace(/零+/g, '零').replace(/零$/, '')
}

const counting = (number: number) => spelt(number, '零一二三四五六七八九', '十百千').replace(/^一十/, '十')
const oneOf = (signs: string) => (number: number) => signs.at(number - 1)
const upToTwenty = (first: string) => (number: number) =>
  number <= 20 ? String.fromCharCode(first.charCodeAt(0) + number - 1) : undefined

function ordinal(number: number): string {
  const isTeen = Math.floor(number / 10) % 10 === 1
  return number + ((!isTeen && ['th', 'st', 'nd', 'rd'][number % 10]) || 'th')
}

const FORMATS = new Map<string, (number: number) => string | undefined>([
  ['decimalZero', (number) => String(number).padStart(2, '0')],
  ['decimalFullWidth', digitByDigit('０１２３４５６７８９')],
  ['ordinal', ordinal],
  ['upperRoman', roman],
  ['lowerRoman', (number) => roman(number).toLowerCase()],
  ['upperLetter', letters],
  ['lowerLetter', (number) => letters(number).toLowerCase()],
  ['chineseCounting', counting],
  ['chineseCountingThousand', counting],
  ['japaneseCounting', counting],
  ['taiwaneseCounting', counting],
  ['taiwaneseCountingThousand', counting],
  ['chineseLegalSimplified', (number) => spelt(number, '零壹贰叁肆伍陆柒捌玖', '拾佰仟')],
  ['ideographLegalTraditional', (number) => spelt(number, '零壹貳參肆伍陸柒捌玖', '拾佰仟')],
  ['ideographDigital', digitByDigit('〇一二三四五六七八九')],
  ['ideographTraditional', oneOf('甲乙丙丁戊己庚辛壬癸')],
  ['ideographZodiac', oneOf('子丑寅卯辰巳午未申酉戌亥')],
  ['ideographEnclosedCircle', oneOf('㈠㈡㈢㈣㈤㈥㈦㈧㈨㈩')],
  ['decimalEnclosedCircle', upToTwenty('①')],
  ['decimalEnclosedCircleChinese', upToTwenty('①')],
  ['decimalEnclosedParen', upToTwenty('⑴')],
  ['decimalEnclosedFullstop', upToTwenty('⒈')],
  ['chicago', oneOf('*†‡§')],
])

/** A number in one of Word's number formats. Where the format is unknown or has no sign for it, in digits. */
export function formatNumber(number: number, format = 'decimal'): string {
  if (format === 'none') return ''
  const isSpelt = number > 0 && number < MOST_SPELT
  return (isSpelt ? FORMATS.get(format)?.(number) : undefined) ?? String(number)
}
