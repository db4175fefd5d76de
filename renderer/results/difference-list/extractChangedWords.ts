import { WRITTEN_VALUE } from '@/base/values/writtenValue'
import { CHANGED_TEXT_SEPARATOR, extractChangedTextPair, type TextPair } from './changedText'

const LETTER = String.raw`[\p{sc=Latin}\p{sc=Greek}\p{sc=Cyrillic}\p{M}]`
const WORD = `${LETTER}+(?:['’-]${LETTER}+)*`
/**
 * A number, a word or else one character, with the blank before it. By themselves blanks would be what two sentences have in
 * common that have no word in common, and part the names 张　三 and 李　四.
 */
const PIECE = new RegExp(String.raw`\s?(?:${WRITTEN_VALUE}|${WORD}|\S々*)|\s`, 'gu')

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
