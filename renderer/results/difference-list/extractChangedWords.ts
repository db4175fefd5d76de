import { CHINESE_NUMBER, WRITTEN_SUM } from '@/base/values/chineseNumber'
import { WRITTEN_DATE } from '@/base/values/writtenDate'
import { CHANGED_TEXT_SEPARATOR, extractChangedTextPair, type TextPair } from './changedText'

const LETTER = String.raw`[\p{sc=Latin}\p{sc=Greek}\p{sc=Cyrillic}\p{M}]`
const WORD = `${LETTER}+(?:['’-]${LETTER}+)*`
/** Between two numbers a hyphen is no sign. */
const SIGN = String.raw`(?<![\p{L}\p{N}%‰℃])[-−+]`
/** With what multiplies it, unless that belongs to a unit: 120万, but 3 of 3千克. */
const NUMBER = String.raw`(?:${SIGN})?\p{Nd}+(?:[.,:．/]\p{Nd}+)*(?:[%％‰]|[百千万亿萬億]+(?!\p{L}))?`
/** Accounts write a loss in brackets: (500), （86.50元）, (USD 500). */
const LOSS = String.raw`[(（][\p{Sc}\p{L}]{0,3} ?${NUMBER}\p{L}{0,3}[)）]`
/** Also a fraction and a decimal: 千分之三, 三点五. */
const NUMBER_IN_WORDS = String.raw`${CHINESE_NUMBER}(?:分之(?:\s?${CHINESE_NUMBER})?)?(?:点${CHINESE_NUMBER})?`
/**
 * A number or a word with the blank before it, or else one character. By themselves blanks would be what two sentences
 * have in common that have no word in common.
 */
const PIECE = new RegExp(
  String.raw`${WRITTEN_DATE}|${WRITTEN_SUM}|\s?(?:${LOSS}|${NUMBER}|${WORD})|${NUMBER_IN_WORDS}|.`,
  'gsu',
)

const splitWords = (text?: string | null) => text?.match(PIECE) ?? []

const trimChunks = (text: string) =>
  text
    .split(CHANGED_TEXT_SEPARATOR)
    .map((chunk) => chunk.trim())
    .join(CHANGED_TEXT_SEPARATOR)

/**
 * The changed parts of two versions of a paragraph, with whole numbers, dates and words: that 241.71 became 214.71, nobody
 * would read in "4" and "4", nor that 十五 became 三十 in "五" and "三".
 */
export function extractChangedWords(leftText: string, rightText: string): TextPair {
  const changed = extractChangedTextPair(leftText, rightText, splitWords)
  const trimmed = { leftText: trimChunks(changed.leftText), rightText: trimChunks(changed.rightText) }
  return trimmed.leftText === trimmed.rightText ? changed : trimmed
}
