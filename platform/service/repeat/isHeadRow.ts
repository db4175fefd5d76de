import type { Cell } from '../documents/Passage'
import { type Token, textOf } from '../documents/Token'
import { COMPANY_NAME } from './companyName'
import { isPersonName } from './isPersonName'
import { wordsOf } from './wordsOf'

/** In characters, without brackets. Of 400 labels in the usual forms of Chinese tenders three are longer. */
const LONGEST_LABEL = 10
/** Letters, and what joins or explains them: 响应/偏离, 综合单价（元）. A Latin word may be a name. */
const LABEL = /^(?!.*\p{Ll}{2})[\p{L}（）()、/\s]+$/u
const NUMBER = /[\p{Nd}壹贰叁肆伍陆柒捌玖拾佰仟]/u
const PHONE_OR_PRICE = /\d{7}|\d[.,]\d\d(?!\d)/
const COMPANY = new RegExp(`^${COMPANY_NAME}$`, 'u')
/** What was built, or who had it built. */
const REFERENCE = /(?<!类似|分部|分项|单位)(?:工程|系统|平台|中学|[楼馆站厂园院局会房库])$/

/** Labels that the dictionary takes for people or places, or that begin with a surname. */
const LIKE_NAMES = /籍贯|许可证|盖章|曾用名|关联|长度|项次|单号/g

const isPerson = (text: string) => /^\p{sc=Han}{2,4}$/u.test(text) && isPersonName(text)
const lettersOf = (tokens: readonly Token[]) => textOf(tokens).replace(/\P{L}/gu, '').replace(LIKE_NAMES, '')

/** Whether a cell names a person, maybe with a post behind the name, or a place or an institution. */
function hasName(letters: string): boolean {
  const words = wordsOf(letters)
  return (
    isPerson(letters) ||
    (words.at(0)?.word.length === 1 && isPerson(letters.slice(0, 2))) ||
    words.some(({ tag }) => /^n[rst]/.test(tag))
  )
}

function isLabel(tokens: readonly Token[]): boolean {
  const text = textOf(tokens)
  if (!LABEL.test(text) || COMPANY.test(text) || REFERENCE.test(text)) return false
  const letters = lettersOf(tokens)
  return letters.length <= LONGEST_LABEL && !hasName(letters)
}

/**
 * Whether a row only says what stands below it or beside it: all its cells are short labels. The first of a table names
 * its columns, and may also have longer ones, a number (2024年, 元/m3) or a word that could be a person's name (项次);
 * but neither both nor a phone number or a price.
 */
export function isHeadRow(cells: readonly Cell[], isFirst: boolean): boolean {
  if (!cells.some(({ tokens }) => tokens.some(({ text }) => NUMBER.test(text))))
    return isFirst || cells.every(({ tokens }) => tokens.length === 0 || isLabel(tokens))
  return isFirst && !cells.some(({ tokens }) => PHONE_OR_PRICE.test(textOf(tokens)) || isPerson(lettersOf(tokens)))
}
