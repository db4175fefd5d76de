import type { Passage } from './Passage'
import { type Token, textOf } from './tokenize'

const ORDINAL = '[一二三四五六七八九十百零〇\\d]+'

/** What numbers a passage, from the top of a document's order downwards. */
const NUMBERINGS = [
  new RegExp(`^(第 ?${ORDINAL} ?(章|篇|部分)|附件 ?${ORDINAL}|(Chapter|Part|Annex) \\d+\\.?)`),
  new RegExp(`^(第 ?${ORDINAL} ?节|Section \\d+\\.?)`),
  new RegExp(`^(第 ?${ORDINAL} ?条|Article \\d+\\.?)`),
  /^[一二三四五六七八九十]+、/,
  /^\d{1,2}[.、．](?!\d)/,
  // not an amount such as "2.5 million"
  /^\d{1,2}(\.\d{1,2})+ (?![a-z\d万亿元倍%％年个天])/,
  /^[（(](\d{1,2}|[一二三四五六七八九十]+|[a-z])[）)]/,
]

const LONGEST_TITLE = 30
/** A title is set at least this much larger than the body, unless it is numbered as a chapter or a clause. */
const TITLE_SIZE = 1.1
const NAMED_NUMBERINGS = 3

/** Which of the numberings a text begins with; -1 for none. */
export const numberingRank = (text: string) => NUMBERINGS.findIndex((pattern) => pattern.test(text))

function tokensCovering(tokens: Token[], prefix: string): number {
  let count = 0
  while (count < tokens.length && textOf(tokens.slice(0, count)).length < prefix.trimEnd().length) count += 1
  return count
}

/** Tells paragraphs, titles and lines of the contents apart. */
export function classifyPassage(tokens: Token[], bodySize: number): Passage {
  const text = textOf(tokens)
  if (/[.…·]{4,} ?\d+$/.test(text)) return { kind: 'contents', tokens, numbering: 0 }

  const rank = numberingRank(text)
  const numbering = rank < 0 ? 0 : tokensCovering(tokens, NUMBERINGS[rank].exec(text)?.[0] ?? '')
  const words = tokens.slice(numbering)
  const size = tokens[0].chars[0].line.fontSize
  // Titles can be left out of a comparison, so whatever might state a term or an amount is not taken for one.
  const readsAsTitle = words.length > 0 && words.length <= LONGEST_TITLE && !/[\d。；;，：:]|[.,]$/.test(textOf(words))
  const standsOut = size >= bodySize * TITLE_SIZE || (rank >= 0 && rank < NAMED_NUMBERINGS)
  if (!readsAsTitle || !standsOut) return { kind: 'paragraph', tokens, numbering }
  return { kind: 'title', tokens, numbering }
}
