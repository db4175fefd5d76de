import type { Span } from '../../documents/Span'
import { type Token, textOf } from '../../documents/Token'

/** The plain Chinese numerals also begin words and number clauses: they count only as an amount of money. */
const DIGIT = String.raw`(?:[\p{Nd}壹贰叁肆伍陆柒捌玖]|[零一二两三四五六七八九十百千万亿拾][零一二三四五六七八九十百千万亿壹贰叁肆伍陆柒捌玖佰仟]*[美欧港日]?[元圆])`
const CURRENCY = String.raw`(?:[A-Z]{0,3}\p{Sc}|[A-Z]{3}|eur|usd|gbp|chf|rmb|cny|jpy|Rs\.?|Rp|RM|Fr\.|kr\.?|zł|人民币|美元|欧元|港币|港元|日元|英镑)`
const UNIT = `(?:${CURRENCY}|[万亿千百]*[元圆]?整?|million|billion|[kmKM])`
const NUMBER_FOLLOWS = new RegExp(`^ ?${CURRENCY}? ?[-−+(]?${DIGIT}`, 'u')
const NUMBER_PRECEDES = new RegExp(`${DIGIT}[%‰]? ?${UNIT}? ?$`, 'u')
const QUOTE = /^['"‘’“”]$/
/** In tokens: enough for "人民币" and the number. */
const REACH = 5

const AMOUNT = new RegExp(`^${CURRENCY}? ?[-−+(]?${DIGIT}[\\d.,]*[%‰]? ?${UNIT}?\\)?$`, 'u')
/** Whether a text says nothing but an amount: "500万元", "USD 500". */
export const isAmount = (text: string) => AMOUNT.test(text.normalize('NFKC'))

const plain = (tokens: readonly Token[]) => textOf(tokens).normalize('NFKC')

function signAt(within: readonly Token[], index: number): string {
  const mark = within[index].text.normalize('NFKC')
  const next = within.at(index + 1)
  const precedesNumber = () => NUMBER_FOLLOWS.test(plain(within.slice(index + 1, index + 1 + REACH)))
  const followsNumber = () => NUMBER_PRECEDES.test(plain(within.slice(Math.max(0, index - REACH), index)))
  // "500-", as accounts write it
  const trails = !next || (!within[index].spaceBefore && (next.spaceBefore || /^[,.;，。；]/.test(next.text)))
  if (/^\p{Pd}$/u.test(mark)) return precedesNumber() || (trails && followsNumber()) ? '-' : ''
  if (/^[([【〈]$/.test(mark)) return precedesNumber() ? '(' : ''
  if (/^[)\]】〉]$/.test(mark)) return followsNumber() ? ')' : ''
  if (QUOTE.test(mark)) {
    const isOpen = within.slice(0, index).filter(({ text }) => QUOTE.test(text)).length % 2 === 1
    if (isOpen || !followsNumber()) return ''
    return /['‘’]/.test(mark) ? "'" : '"'
  }
  return mark === '.' && next && !next.spaceBefore && /^\d/.test(next.text) ? '.' : ''
}

/**
 * The marks of a span that belong to a number beside them: a dash or brackets, which make an amount negative, a
 * leading decimal point, and a mark for feet or inches. All their forms are written alike, since the choice among these
 * is only punctuation.
 */
export const signsOf = ({ within, from, to }: Span) =>
  Array.from({ length: to - from }, (_, offset) => signAt(within, from + offset)).join('')
