import { CHINESE_ORDINAL } from '@platform/pdf-engine/text/clauseSigns'
import type { Passage } from './Passage'
import { type Token, textOf } from './Token'

/** The number of a chapter or an article, of which there may be hundreds. */
const ORDINAL = '[一二三四五六七八九十百零〇\\d]+'

/** What numbers a passage, from the top of a document's order downwards. */
const NUMBERINGS = [
  new RegExp(`^(第 ?${ORDINAL} ?(章|篇|部分)|附件 ?${ORDINAL}|(Chapter|Part|Annex) \\d+\\.?)`),
  new RegExp(`^(第 ?${ORDINAL} ?节|Section \\d+\\.?)`),
  new RegExp(`^(第 ?${ORDINAL} ?条|Article \\d+\\.?)`),
  new RegExp(`^${CHINESE_ORDINAL}、`),
  /^\d{1,2}[.、．](?!\d)/,
  // not an amount such as "2.5 million", nor a date such as "6.1. 2026" or "6.1.–8.1."
  /^\d{1,2}(\.\d{1,2})+( (?![a-z\d万亿元倍%％年个天])|\.(?! ?[-–\d]))/,
  new RegExp(String.raw`^[（(](\d{1,2}|${CHINESE_ORDINAL}|[a-z]|[ivx]+)[）)]`),
  /^(\d{1,2}|[a-z])[）)]|^[a-z]\.(?= )/,
]

/** Stands behind "(50)" where that is a loss, not a clause's number. */
const UNIT_OF_AMOUNT = /^ ?([万亿千百]*(元|圆|美元|港元|欧元)|[%％‰]|(thousand|million|billion)\b)/

/** A clause's number in full-width figures, which is no term or amount: "第１章", "１．２", "（１）". */
const WIDE_NUMBERING =
  /^(第[０-９]+([編篇部章節节款条]|(?=\s))|（[０-９]{1,2}）|[０-９]{1,2}(．[０-９]{1,2})*(?=[．、\s]))/

const LONGEST_TITLE = 30
/** The numberings that name a chapter or a clause come first. They make a title without its looks. */
export const NAMED_NUMBERINGS = 3

/** Which of the numberings a text begins with; -1 for none. */
export const numberingRank = (text: string) => NUMBERINGS.findIndex((pattern) => pattern.test(text))

/** Whether a footnote's sign comes first. */
const startsWithSign = ([{ text, styles }, next]: Token[]) =>
  next !== undefined && Boolean(styles?.includes('raised')) && /^(\d+|[^\p{L}\d])$/u.test(text)

function tokensCovering(tokens: Token[], prefix: string): number {
  let count = 0
  while (count < tokens.length && textOf(tokens.slice(0, count)).length < prefix.trimEnd().length) count += 1
  return count
}

/** Tells paragraphs from titles, and finds their numbering. `looksLikeTitle`: by its size or its style. */
export function classifyPassage(tokens: Token[], looksLikeTitle: boolean): Passage {
  const text = textOf(tokens)
  const rank = numberingRank(text)
  const covered =
    rank < 0 ? Number(startsWithSign(tokens)) : tokensCovering(tokens, NUMBERINGS[rank].exec(text)?.[0] ?? '')
  // "(50)" by itself is an amount
  const isAmount = covered === tokens.length || UNIT_OF_AMOUNT.test(textOf(tokens.slice(covered, covered + 4)))
  const numbering = isAmount && rank >= NAMED_NUMBERINGS ? 0 : covered
  const words = tokens.slice(numbering)
  // Titles can be left out of a comparison, so whatever might state a term or an amount is not taken for one.
  const readsAsTitle =
    words.length > 0 &&
    words.length <= LONGEST_TITLE &&
    words.every(({ hash }) => hash === undefined) &&
    !/[\p{Nd}。；;，：:]|[.,]$/u.test(rank < 0 ? textOf(words).replace(WIDE_NUMBERING, '') : textOf(words))
  const standsOut = looksLikeTitle || (rank >= 0 && rank < NAMED_NUMBERINGS)
  return { kind: readsAsTitle && standsOut ? 'title' : 'paragraph', tokens, numbering }
}
