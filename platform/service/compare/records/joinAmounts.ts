import { spanTokens } from '../../documents/Span'
import { textOf } from '../../documents/Token'
import type { Edit } from '../describe/findEdits'
import { isAmount } from '../describe/signsOf'

const textsOf = ({ left, right }: Edit) => [left, right].map((span) => textOf(spanTokens(span)).normalize('NFKC'))

/** Whether only one document has brackets around an amount. */
function isBracketed(edit: Edit): boolean {
  const [short, long] = textsOf(edit).sort((a, b) => a.length - b.length)
  return long === `(${short})` && isAmount(short)
}

/** Whether the documents have the same number before an edit, and only what multiplies it differs: 120万, 120. */
function isMultiplier(edit: Edit): boolean {
  const [number, other] = [edit.left, edit.right].map(({ within, from }) => within[from - 1]?.text)
  return /^[百千万亿萬億]+$/.test(textsOf(edit).join('')) && number === other && /\p{Nd}$/u.test(number)
}

/**
 * Tells the brackets of a loss, and the 万 behind a number, with the amount: by themselves they would read like punctuation,
 * and like any other character.
 */
export function joinAmounts(edits: readonly Edit[]): Edit[] {
  const joined: Edit[] = []
  for (const edit of edits) {
    const { left, right } = edit
    const last = joined.at(-1)
    const both = last && { left: { ...last.left, to: left.to }, right: { ...last.right, to: right.to } }
    if (both && isBracketed(both)) joined[joined.length - 1] = both
    else if (!isMultiplier(edit)) joined.push(edit)
    else joined.push({ left: { ...left, from: left.from - 1 }, right: { ...right, from: right.from - 1 } })
  }
  return joined
}
