import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { chunk } from 'lodash-es'
import type { Passage } from '../documents/Passage'
import { type Token, textOf } from '../documents/Token'
import { COMPANY_NAME } from './companyName'
import { toPlainText } from './PlainText'

/** They have no projects with a bidder, so that whom a form names below them is theirs, whatever else it says. */
const SUPPLIERS = '制造商|制造厂|生产商|生产厂|担保人|保证人|保险人'
/** Whose people a tender names, too: in its list of earlier projects, and in the contracts, bonds and letters in it. */
export const OTHERS = `业主|发包[人方]|建设单位|监理|招标人|甲方|采购人|采购单位|需方|买方|用户|使用单位|代理机构|检测机构|${SUPPLIERS}`
const IS_SUPPLIER = new RegExp(SUPPLIERS)
const IS_OTHERS = new RegExp(OTHERS)
const ENDS_WITH_OTHERS = new RegExp(`(?:${OTHERS})(?:单位|机构|方)?的? ?$`)
const BIDDER = '投标人|投标单位|供应商'
const ENDS_WITH_BIDDER = new RegExp(`(?:${BIDDER})$`)
/** The first cell of a row that tells who bids. Such a table also names a branch, an auditor or whoever owns the bidder. */
const IS_BIDDER = new RegExp(`^(?:${BIDDER})(?:[名全]称)?$`)

/** How the label of a party ends, whoever it is: 委托方, 制造商名称, 检测机构, 建设单位意见. */
const IS_PARTY = /^[名全]称$|(?:[方商厂家户主人]|单位|机构|公司|企业)(?:[名全]称|(?:验收)?意见)?$/
/** Who stands above a company or below it. Its own table names them beside its people. */
const IS_RELATIVE = /上级|主管|控[股制]|[母子分]公司/
const IS_COMPANY = new RegExp(`^${COMPANY_NAME}$`, 'u')
/** What else a signature tells of who signs. A project has a place and dates, too. */
const IS_PARTICULAR =
  /(?<!工程地|项目地)址|住所|电话|热线|手机|传真|邮|信箱|代码|开户|户名|行号|[账帐][号户]|税|[认发]证|证[书号件]|身份|^日期|职务|代表|代理人|联系|负责|经办|签/
/** The members of a consortium are bidders. */
const IS_CONSORTIUM = /联合体|共同投标|成员/
/** Who gets the offer. In a contract it is 甲方, too, or seals. */
const IS_BUYER = /^(?:招标|采购)(?:人|单位|代理机构):/
/** What a form adds to a party's label or name: （盖章）, （甲方）, a line to write on; but not （江苏）. */
const NOT_NAME = /\([^()]*[章签称方人][^()]*\)|(?:加?盖)?(?:单位)?[公签盖]章|_+/g
/** In passages. */
const LONGEST_SIGNATURE = 10

/** A line's end where the next line has no colon, so that it goes on with the same entry. */
const GOES_ON = /\n(?![^\n\t]*:)/g
/** The blanks of a label that is spaced out: 甲 方. */
const WITHIN_LABEL = / (?=\p{sc=Han}(?:[ :(]|$))/gu
/** Between the cells of a row, and between two entries that nearly touch. */
const BETWEEN_ENTRIES = /\t| (?=[^: ]+:)/

/** “甲方（盖章）：教育局”, or “教育局（盖章）” alone. */
interface Entry {
  text: string
  label: string
  name?: string
}

const isSealed = ({ text }: Entry) => /章\)/.test(text)
const isLabel = (text: string) => IS_PARTY.test(text) && !IS_COMPANY.test(text)

/** The entries of a form's line. In a table without colons a label and what is filled in make one. */
function entriesOf(line: string): Entry[] {
  const cells = line.split(BETWEEN_ENTRIES)
  const entries = line.includes(':') ? cells : chunk(cells, 2).map((entry) => entry.join(':'))
  return entries.map((text) => {
    const [label, name] = text.replace(NOT_NAME, '').split(':')
    return { text, label, name }
  })
}

const startsPiece = (token: Token, [before]: readonly Token[]) =>
  token.spaceBefore || token.chars[0]?.line !== before.chars[0]?.line

/** The entries of a passage up to a person's label, but for those further to the right, where another may sign. */
function entriesBefore(passage: Passage, post: Token, right: number): Entry[] {
  let isOver = false
  const isBefore = (piece: readonly Token[]) => {
    isOver ||= piece.includes(post)
    return !isOver && (piece[0].chars[0]?.box[0] ?? 0) < right
  }
  const cells = (passage.cells ?? [passage]).map(({ tokens }) => ({
    tokens: splitBefore(tokens, startsPiece).filter(isBefore).flat(),
  }))
  const text = toPlainText({ ...passage, cells }).text.normalize('NFKC')
  return text.replace(WITHIN_LABEL, '').replace(GOES_ON, '').split('\n').flatMap(entriesOf)
}

/** The party that an entry names. Who only seals is known by the label, if at all. */
function partyIn(entry: Entry): string | undefined {
  const { label, name } = entry
  if (IS_RELATIVE.test(label) || IS_PARTICULAR.test(label)) return undefined
  if (name) return IS_PARTY.test(label) ? name : undefined
  if (isLabel(label)) return IS_OTHERS.test(label) ? label : ''
  return (isSealed(entry) && label.length > 4) || IS_COMPANY.test(label) ? label : undefined
}

const tellsOfSigner = ({ label, name }: Entry) =>
  IS_PARTICULAR.test(label) || (name === undefined && !label.includes('。'))

/** The nearest party above a person's label, and what stands between them. */
function findParty(form: readonly Passage[], post: Token, right: number) {
  const between: Entry[] = []
  for (const passage of form.toReversed()) {
    for (const entry of entriesBefore(passage, post, right).reverse()) {
      const party = partyIn(entry)
      if (party !== undefined) return { party, entry, between }
      between.push(entry)
    }
  }
  return undefined
}

/**
 * The third party that somebody stands for: the nearest one above his name, as in “担保人：… / 地址：… / 法定代表人：潘玉洁”.
 * None if in doubt, and for most of the bidder's own people. `post` are the tokens of his label.
 */
export function findEmployer(
  body: readonly Passage[],
  passage: Passage,
  post: readonly Token[],
  name: readonly Token[],
): string | undefined {
  // 业主项目负责人, 投标人授权代表
  const before = textOf(passage.tokens.slice(0, passage.tokens.indexOf(post[0])))
  const directly = ENDS_WITH_OTHERS.exec(before)
  if (directly) return directly[0]
  if (ENDS_WITH_BIDDER.test(before)) return undefined

  const at = body.indexOf(passage)
  const above = body.slice(Math.max(at - LONGEST_SIGNATURE, 0), at + 1)
  const title = above.findLastIndex(({ kind }) => kind === 'title')
  // who signs below a list of goods or projects stands for none of those that it names
  const form = above.slice(Math.max(title, 0)).filter(({ table }) => !table || table === passage.table)
  const right = Math.max(...name.flatMap(({ chars }) => chars.map(({ box }) => box[2])))
  const found = findParty(form, post[0], right)
  if (!found || form.some(({ tokens }) => IS_CONSORTIUM.test(textOf(tokens)))) return undefined
  const { party, entry, between } = found
  if (isSealed(entry) || IS_SUPPLIER.test(entry.label)) return party

  // below a client's name, a list of projects has the bidder's people, too, and an offer has who signs it
  const isProject = post.map(({ text }) => text).join('') === '项目经理' || !between.every(tellsOfSigner)
  const isOffer = IS_BUYER.test(entry.text)
  const isOwnTable = form.some(({ cells }) => cells && IS_BIDDER.test(textOf(cells[0].tokens).replaceAll(' ', '')))
  return isProject || isOffer || isOwnTable ? undefined : party
}

/** Whether two names are one party's: 南京市水务局 and 水务局. Brackets come in two widths. */
export function isSameParty(one: string, other: string): boolean {
  const [a, b] = [one, other].map((name) => name.normalize('NFKC'))
  return a.includes(b) || b.includes(a)
}
