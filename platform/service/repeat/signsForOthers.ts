import { chunk } from 'lodash-es'
import type { Cell, Passage } from '../documents/Passage'
import type { Token } from '../documents/Token'
import { COMPANY_NAME } from './companyName'
import { toPlainText } from './PlainText'

/** Whose people a tender names, too: in its list of earlier projects, and in the contracts, bonds and letters in it. */
export const OTHERS =
  '业主|发包人|建设单位|监理|招标人|甲方|采购人|采购单位|需方|买方|用户单位|使用单位|代理机构|检测机构|制造商|制造厂|生产商|生产厂|担保人|保证人'
const LABELS_OTHERS = new RegExp(
  String.raw`^[^:]{0,6}(?:${OTHERS})(?:单位|机构|[方人家商])?(?:[名全]称)?(?:[(:]|$)|\((?:${OTHERS})[^()]*章`,
)
/** A company's name, behind a colon or alone; or what is sealed and has five characters, as no person's name has. */
const NAMES_ORGANISATION = new RegExp(
  String.raw`(?:^|: ?)${COMPANY_NAME}(?:\p{sc=Han}+行)?(?:\([^()]*\))*$|章.*:\p{sc=Han}{5}|:\p{sc=Han}{5}.*章`,
  'u',
)
const LABELS_BIDDER = /^(?:投标|响应|报价|磋商|谈判|应答|供应商|申请人)|联合体|牵头/
/** What else a signature tells of who signs. */
const PARTICULAR =
  /^(?:单位|公司|企业|注册|通讯|联系|办公|法定)?(?:地址|住[所址]|电话|手机|传真|邮|电子|网址|开户|银行|账|帐|户名|税|统一|社会|信用|营业|代码|代表|代理|委托|授权|联系|经办|签|日期|时间|姓名|职务|身份|盖章|印章)/
/** In passages. */
const LONGEST_SIGNATURE = 10

/** A line's end where the next line has no colon, so that it goes on with the same entry. */
const GOES_ON = /\n(?![^\n\t]*:)/g
/** The blanks of a label that is spaced out: 甲 方. */
const WITHIN_LABEL = / (?=\p{sc=Han}(?:[ :(]|$))/gu
/** Between two entries: cells, or the signatures of two parties that nearly touch. */
const BETWEEN_ENTRIES = /\t|(?<=[\p{sc=Han})]) (?=[^: ]+:)/u

/** The entries of a form's line. In a table without colons a label and what is filled in make one. */
function entriesOf(line: string): string[] {
  const cells = line.split(BETWEEN_ENTRIES)
  return line.includes(':') ? cells : chunk(cells, 2).map((entry) => entry.join(':'))
}

/** Whether an entry of a form may begin here: in a line, or behind a blank that isn't a label's or a Latin name's. */
function startsEntry(token: Token, before?: Token): boolean {
  if (token.chars[0]?.line !== before?.chars[0]?.line) return true
  return token.spaceBefore && /^\p{sc=Han}/u.test(token.text) && /[\p{sc=Han})）]$/u.test(before?.text ?? '')
}

/**
 * Whether a representative signs for another than the bidder: “担保人：… / 地址：… / 法定代表人：潘玉洁”. Who it is stands
 * above the name, or before it, and not further to the right, where another party may sign. If in doubt, it is the bidder.
 * `signed` are the tokens of the representative's label and name, `bidders` the names that the tender gives its bidder.
 */
export function signsForOthers(
  body: readonly Passage[],
  passage: Passage,
  signed: readonly Token[],
  bidders: readonly string[],
): boolean {
  const names = bidders.map((name) => name.normalize('NFKC'))
  const right = Math.max(...signed.flatMap(({ chars }) => chars.map(({ box }) => box[2])))
  const rest = new Set(passage.tokens.slice(passage.tokens.indexOf(signed[0])))
  const tokensBefore = ({ tokens }: Cell) => {
    let left = 0
    return tokens.filter((token, index) => {
      if (startsEntry(token, tokens[index - 1])) left = token.chars[0]?.box[0] ?? left
      return left < right && !rest.has(token)
    })
  }
  const textBefore = (one: Passage) => {
    const cells = (one.cells ?? [one]).map((cell) => ({ tokens: tokensBefore(cell) }))
    return toPlainText({ ...one, cells })
      .text.normalize('NFKC')
      .replace(WITHIN_LABEL, '')
      .replace(GOES_ON, '')
  }

  const at = body.indexOf(passage)
  const above = body.slice(Math.max(at - LONGEST_SIGNATURE, 0), at)
  const signature = [...above.slice(above.findLastIndex(({ kind }) => kind === 'title') + 1), passage]
  // what is filled in may stand in the next line
  const lines = signature.map(textBefore).join('\n').replaceAll(':\n', ':').split('\n')
  let below = ''
  for (const entry of lines.flatMap(entriesOf).reverse()) {
    below = entry + below
    if (LABELS_BIDDER.test(entry) || names.some((name) => below.includes(name))) return false
    if (PARTICULAR.test(entry)) continue
    if (LABELS_OTHERS.test(entry) || (names.length > 0 && NAMES_ORGANISATION.test(entry))) return true
    if (/[:。]/.test(entry)) return false
  }
  return false
}
