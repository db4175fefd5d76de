import { type Token, textOf } from '../documents/Token'
import { COMPANY_NAME } from './companyName'
import { isPersonName } from './isPersonName'
import { wordsOf } from './wordsOf'

/** In words: “有限公司（盖单位章）法定代表人或其委托代理人” has 22. */
const LONGEST_FORM_TEXT = 25
/** But not within brackets: 单价（元，含税）. */
const CLAUSE_END = /[，,；;。](?![^（(]*[）)])/

/** Whether it could be a form's: the head of a column, or what stands before a colon. Longer text was written by someone. */
export const isShort = (tokens: readonly Token[]) =>
  tokens.length <= LONGEST_FORM_TEXT && !CLAUSE_END.test(textOf(tokens))

/** In characters, without brackets. Of 400 labels in the usual forms of Chinese tenders three are longer. */
const LONGEST_LABEL = 10
/** Letters, and what joins or explains them: 响应/偏离, 综合单价（元）. No sum in words, and no Latin word: it may be a name. */
const LABEL = /^(?!.*(?:[壹贰叁肆伍陆柒捌玖拾佰仟]|\p{Ll}{2}))[\p{L}（）()、/\s]+$/u
const COMPANY = new RegExp(`^${COMPANY_NAME}$`, 'u')
/** How the name of what was built ends, or of who had it built. */
const REFERENCE = /(?<!类似|分部|分项|单位)(?:工程|系统|平台|中学|[楼馆站厂园院局会房库])$/

/** Labels that the dictionary takes for people or places, or that begin with a surname. */
const LIKE_NAMES = /籍贯|许可证|盖章|曾用名|关联|长度|项次|单号/g

const isPerson = (text: string) => /^\p{sc=Han}{2,4}$/u.test(text) && isPersonName(text)
const lettersOf = (cell: readonly Token[]) => textOf(cell).replace(/\P{L}/gu, '').replace(LIKE_NAMES, '')

/** Whether it is a person's name with a post: 张敏工程师, but not 开竣工日期. */
const isPersonWithPost = (text: string) =>
  /[师员长理任工]$/.test(text) && wordsOf(text)[0].word.length === 1 && isPerson(text.slice(0, 2))

/** Whether it is a person, a place or an institution. */
const isName = (text: string) =>
  isPerson(text) || isPersonWithPost(text) || wordsOf(text).some(({ tag }) => /^n[rst]/.test(tag))

/** Whether a cell could say what stands below it or beside it: it is short, and has no number and no name. */
export function isLabel(cell: readonly Token[]): boolean {
  const text = textOf(cell)
  if (!LABEL.test(text) || COMPANY.test(text) || REFERENCE.test(text)) return false
  const letters = lettersOf(cell)
  return letters.length <= LONGEST_LABEL && !isName(letters)
}

export const isPersonCell = (cell: readonly Token[]) => isPerson(lettersOf(cell))
