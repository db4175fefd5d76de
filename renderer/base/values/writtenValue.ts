import { CHINESE_NUMBER } from './chineseNumber'

/** Many write the nought of a year as a circle or as a figure: 二○二六年, 二0二六年. */
const part = (unit: string) => String.raw`(?:\p{Nd}{1,4}|${CHINESE_NUMBER}|[0○一二三四五六七八九]{4}) ?${unit}`
/** Also as Japan counts them: 令和8年, 令和元年. */
const YEAR = `(?:(?:明治|大正|昭和|平成|令和) ?)?(?:元年|${part('年')})`
const DAY = `${part('月')} ?${part('[日号]')}`
/** 2026年3月25日, 3月25日, 二〇二六年三月. */
const DATE = `${YEAR} ?(?:${DAY}|${part('月')})|${DAY}`

/** Between two numbers a hyphen is no sign. Japan writes losses with a triangle. */
const SIGN = String.raw`(?:(?<![\p{L}\p{N}%‰℃])[-−－+]|[△▲])`
/** A narrow column of a print breaks an amount anywhere: 1,920,00 and 0 below that. */
const BROKEN = String.raw`(?<=,)(?:\p{Nd} \p{Nd}{2}|\p{Nd}{2} \p{Nd})(?!\p{Nd})`
/**
 * What multiplies a number. Since words and units may begin with it, 百 and 千 count only in a sum, and so does 万 behind a gap:
 * 500 万元 and 30万套, but 附件1 万科 and 5千瓦时.
 */
const MULTIPLIER = String.raw`(?: ?[百千万亿萬億]+(?=[美欧港日]?[元圆圓円]|\P{L}|$)|[百千]*[万亿萬億]+(?![分兆]))`
/** Japan also writes １，２００. */
const SEPARATOR = '(?:[.,:．/]|，(?=[０-９]{3}))'
const NUMBER = String.raw`\p{Nd}+(?:${SEPARATOR}(?:${BROKEN}|\p{Nd}+))*(?:[%％‰℃]|${MULTIPLIER})?`
/** Accounts write a loss in brackets: (500), （86.50元）, (USD 500). */
const LOSS = String.raw`[(（](?:\p{Sc}|[A-Z]{3})? ?${NUMBER}元?[)）]`

const FIGURES = `(?:${DATE}|${NUMBER})`
const HYPHEN = '(?:[-−－] ?)'
/** No longer word than USD is joined to a number. */
const LETTERS = String.raw`\p{sc=Latin}{1,3}`
/** Between the numbers of a range: 3个月-6个月, 5 kg-10 kg. In A-101 A-102 the gap parts two codes. */
const UNIT = String.raw`(?:(?:(?<![\p{L}\p{N}][-−－][\p{Nd}.,%‰℃]+) )?[\p{L}°㎡²³]{1,4})`
/** 5-10℃, 2026-03-25, HT-2026-001, C30, m2, 12A: by itself, the 10 of 5-10℃ would read as a negative number. */
const JOINED = String.raw`(?:(?<!\p{sc=Latin})(?:${LETTERS}|\p{sc=Latin}+${HYPHEN}))?${FIGURES}(?:(?:${UNIT}?${HYPHEN}|${LETTERS})${FIGURES})*(?:[A-Z]+\b)?`

/** 叁元柒角捌分. */
const SUM = `(?:${CHINESE_NUMBER}[元圆圓角分]){2,}`
/** 十五, 千分之三 (in Japan 千分の三), 百分之5, 三点五. */
const IN_WORDS = `${CHINESE_NUMBER}(?:分[之の] ?(?:${CHINESE_NUMBER}|${JOINED})|分之)?(?:点${CHINESE_NUMBER})?`

/** Matches a date, an amount or another number as people write it: what must be read as a whole. */
export const WRITTEN_VALUE = `(?:${LOSS}|(?:${SIGN})?${JOINED}|${SUM}|${IN_WORDS})`
