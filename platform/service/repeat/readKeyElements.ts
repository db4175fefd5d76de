import { once, uniq } from 'lodash-es'
import type { PageRectMap } from '@/session/protocol/DiffRecord'
import type { Passage } from '../documents/Passage'
import type { ReadDocument } from '../documents/ReadDocument'
import { boxMap } from '../documents/rectMaps'
import { wholeSpan } from '../documents/Span'
import { type Token, textOf } from '../documents/Token'
import type { CountedText } from './CountedText'
import { COMPANY_NAME } from './companyName'
import { findEmployer, isSameParty, OTHERS } from './findEmployer'
import { isHeadRow } from './isHeadRow'
import { isPersonName } from './isPersonName'
import { toPlainText } from './PlainText'

export type KeyElementKind = 'company-info' | 'accredit-info' | 'bidding-member'

/** A name that stands behind a label in a tender. */
export interface KeyElement {
  kind: KeyElementKind
  label: string
  name: string
  /** The third party whose person it is, where a form or a signature tells. */
  employer?: string
  /** Counted from 0. */
  page: number
  boxes: PageRectMap
}

/** A short name that goes on in the next line. What follows a longer one there is a post or another name. */
const WRAPPED = String.raw`(?:\p{sc=Han}\n\p{sc=Han}{1,2}|\p{sc=Han}{2,3}\n\p{sc=Han})(?!\n?\p{sc=Han})`
/** 阿依古丽·买买提. */
const LONG_NAME = String.raw`\p{sc=Han}{1,6}(?:\s?[·•‧]\s?\p{sc=Han}{1,6})+`
/** A name with blanks, or spread over its cell. The date or the sex may stand beside it. */
const SPACED = String.raw`\p{sc=Han}(?:[ \n](?!日\s?期)\p{sc=Han}){1,2}(?:[ \n](?![日男女])\p{sc=Han})?`
const PERSON = String.raw`${WRAPPED}|(?:${LONG_NAME}|\p{sc=Han}{2,4}|${SPACED})(?!\p{sc=Han})|[A-Z][a-z]+(?: [A-Z][a-z]+){1,2}`
/** Who signs for a company that has no such representative, and how: 法定代表人或单位负责人签字或盖章. */
const SIGNED = String.raw`(?:[/或]\s?单位负责人)?(?:签[字名章](?:.?[签盖]章)?)?`
const IN_BRACKETS = '(?:[（(][^（）()]{1,10}[）)])?'
/** What parts a label from its name: "名称（盖章）：", "：（签字）", or a cell's end; "姓名" may have a cell between. */
const AFTER_LABEL = String.raw`(?:\s?(?:名\s?称|全\s?称|姓\s?名))?[ \n]?${IN_BRACKETS}${SIGNED}${IN_BRACKETS}(?:\s?[：:][\s_]*|\t)(?:[（(][^（）()]{0,8}[章字名][）)][\s_]*)?`

const LABELS: Record<KeyElementKind, string[]> = {
  'company-info': ['投标人', '投标单位'],
  'accredit-info': ['授权代表人', '授权代表', '委托代理人'],
  'bidding-member': ['法定代表人', '项目经理', '项目负责人', '技术负责人'],
}

/** A clause that names the bidder names its people: “本人毛建新（身份证号：…）系远航公司的法定代表人，”. */
const CLAUSE_END = /[：:，,。；;](?![^（(]*[）)])/

/** How the head of a column begins that names other people than the tender's. */
const NAMES_OTHERS = new RegExp(`^(?:项目|工程)?(?:${OTHERS}|证明人)(?!人员|.*[：:])`)
/** A surname with only a title behind it: many are called 刘主任 or 王工. */
const TITLE_ONLY =
  /^.副?(?:[工总局]|[总高]工|总监|监理|工程师|主[任管]|经理|助理|书记|老师|师傅|先生|女士|董事长|[处科局所部院队站厂校会镇乡]长)$/u

/**
 * The pattern of a label with a name behind it. A form often spaces its labels out: "投 标 人". In a narrow cell they go
 * over two lines. The pattern only looks at what follows a label, since that may be a label too.
 */
function labelled(labels: readonly string[], name: string): RegExp {
  const anyLabel = labels.map((label) => [...label].join(String.raw`\s?`)).join('|')
  return new RegExp(`(${anyLabel})(?=${AFTER_LABEL}(${name}))`, 'dgu')
}

const PATTERNS: readonly [KeyElementKind, RegExp][] = [
  ['company-info', labelled(LABELS['company-info'], COMPANY_NAME)],
  ['accredit-info', labelled(LABELS['accredit-info'], PERSON)],
  ['bidding-member', labelled(LABELS['bidding-member'], PERSON)],
]

/** The last characters of all labels. */
export const LABEL_ENDS = Object.values(LABELS)
  .flatMap((labels) => labels.map((label) => label.slice(-1)))
  .join('')

/** Whether a passage may hold a label, which ends before a colon or with its cell. To read all texts takes long. */
const canHaveLabel = ({ cells, tokens }: Passage) =>
  cells !== undefined || tokens.some(({ text }) => text === '：' || text === ':')

/** The head above somebody else's man beside a post: “项目经理 | 王建国” below “担任职务 | 发包人及联系电话”. */
function othersAbove(row: Passage, post: Token, name: Token): string | undefined {
  const { cells = [], table } = row
  if (!table) return undefined
  const columns = [post, name].map((token) => cells.findIndex(({ tokens }) => tokens.includes(token)))
  const headsOf = ({ cells = [] }: Passage) => columns.map((column) => textOf(cells[column]?.tokens ?? []))
  const head = table.rows
    .slice(0, table.rows.indexOf(row))
    .findLast((above, index) => headsOf(above).every(Boolean) && isHeadRow(above.cells ?? [], index === 0))
  const party = head && headsOf(head)[1]
  return party && NAMES_OTHERS.test(party) ? party : undefined
}

/**
 * The bidder, its representative and its members, each time that they are named. Those of one kind are in reading
 * order. A workbook is no tender and has none to compare.
 */
export function readKeyElements(
  { body, pages }: ReadDocument,
  { mayHaveLabel }: CountedText,
): KeyElement[] | undefined {
  if (pages.length === 0) return undefined
  const passages = body.filter((passage) => mayHaveLabel.has(passage) && canHaveLabel(passage))
  const found = passages.flatMap((passage) => {
    const { text, tokensIn } = toPlainText(passage)
    return PATTERNS.flatMap(([kind, pattern]) =>
      Array.from(text.matchAll(pattern)).flatMap(({ 1: label, 2: written, indices }) => {
        const name = /\p{sc=Han}/u.test(written) ? written.replace(/\s/g, '') : written
        if (kind !== 'company-info' && (!isPersonName(name) || TITLE_ONLY.test(name))) return []
        const [post, within] = [1, 2].map((group) => tokensIn(...(indices?.[group] ?? [0, 0])))
        return { kind, label: label.replace(/\s/g, ''), name, passage, post, within }
      }),
    )
  })
  const bidders = uniq(found.filter(({ kind }) => kind === 'company-info').map(({ name }) => name))
  const namesBidder = (text: string) => bidders.some((bidder) => text.includes(bidder))
  const clausesWithBidder = once(() =>
    body
      .flatMap(({ cells, tokens }) => (cells ? [] : textOf(tokens)))
      .filter(namesBidder)
      .flatMap((text) => text.split(CLAUSE_END).filter(namesBidder)),
  )
  const employerOf = ({ kind, name, passage, post, within }: (typeof found)[number]) => {
    if (kind === 'company-info') return undefined
    const party = othersAbove(passage, post[0], within[0]) ?? findEmployer(body, passage, post, within)
    if (!party || bidders.some((bidder) => isSameParty(bidder, party))) return undefined
    return clausesWithBidder().some((clause) => clause.includes(name)) ? undefined : party
  }
  return found.map((element) => ({
    kind: element.kind,
    label: element.label,
    name: element.name,
    employer: employerOf(element),
    page: element.within[0]?.chars[0]?.page ?? 0,
    boxes: boxMap([wholeSpan(element.within)]),
  }))
}
