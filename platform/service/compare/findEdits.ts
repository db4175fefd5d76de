import { centerY } from '@platform/pdf-engine/layout/boxes'
import { diffArrays } from 'diff'
import { type Span, spanTokens, wholeSpan } from '../documents/Span'
import { keyOf, SOFT_HYPHEN, type Token } from '../documents/Token'

/** Past this many changed tokens, two passages count as replaced as a whole. */
const MOST_EDITS = 1500

export interface Edit {
  left: Span
  right: Span
}

export const editSize = ({ left, right }: Edit) => left.to - left.from + right.to - right.from

/** Whether a gap stands before a token that is no line break: a long number may be broken anywhere. */
function followsGap(before: Token, token: Token): boolean {
  const [end, start] = [before.chars.at(-1), token.chars.at(0)]
  return (
    !end || !start || (end.page === start.page && centerY(start.box) < end.box[3] && centerY(start.box) > end.box[1])
  )
}

/** A span without its gaps, with the places in that text at which it had one, and those that lie inside a number. */
function spell(span: Span, hyphen: string) {
  const [gaps, insideNumbers] = [new Set<number>(), new Set<number>()]
  let text = ''
  for (const [index, token] of spanTokens(span).entries()) {
    if (index > 0 && followsGap(span.within[span.from + index - 1], token)) gaps.add(text.length)
    const key = keyOf({ ...token, text: token.text.replaceAll(SOFT_HYPHEN, hyphen) })
    if (/\p{Nd}/u.test(token.text)) for (let at = 1; at < key.length; at++) insideNumbers.add(text.length + at)
    text += key
  }
  return { text, gaps, insideNumbers }
}

/** Only gaps and line breaks differ, and no gap parts what is one number on the other side. */
function isTypesetting({ left, right }: Edit): boolean {
  return ['', '-'].some((hyphen) => {
    const [a, b] = [spell(left, hyphen), spell(right, hyphen)]
    const partsNumber = (own: typeof a, other: typeof a) => [...own.gaps].some((gap) => other.insideNumbers.has(gap))
    return a.text === b.text && !partsNumber(a, b) && !partsNumber(b, a)
  })
}

/** In a rewritten phrase single characters agree by chance; a reader sees one change there. */
function joinAcrossChance(edits: Edit[]): Edit[] {
  const joined: Edit[] = []
  for (const edit of edits) {
    const last = joined.at(-1)
    if (last && edit.left.from - last.left.to === 1 && Math.min(editSize(last), editSize(edit)) >= 3) {
      last.left.to = edit.left.to
      last.right.to = edit.right.to
    } else {
      joined.push(edit)
    }
  }
  return joined
}

export function findEdits(left: readonly Token[], right: readonly Token[]): Edit[] {
  const changes = diffArrays(left.map(keyOf), right.map(keyOf), { maxEditLength: MOST_EDITS })
  if (!changes) return [{ left: wholeSpan(left), right: wholeSpan(right) }]
  const edits: Edit[] = []
  let [i, j] = [0, 0]
  let open: Edit | undefined
  for (const { added, removed, count } of changes) {
    if (!added && !removed) {
      open = undefined
    } else if (!open) {
      open = { left: { within: left, from: i, to: i }, right: { within: right, from: j, to: j } }
      edits.push(open)
    }
    if (!added) i += count
    if (!removed) j += count
    if (open) [open.left.to, open.right.to] = [i, j]
  }
  return joinAcrossChance(edits.filter((edit) => !isTypesetting(edit)))
}
