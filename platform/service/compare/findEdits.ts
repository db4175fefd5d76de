import { diffArrays } from 'diff'
import { keyOf, SOFT_HYPHEN, type Token } from './Token'

/** Past this many changed tokens, two passages count as replaced as a whole. */
const MOST_EDITS = 1500

/** The tokens `from` up to `to` of a passage. Empty where the other side has tokens of its own. */
export interface Span {
  within: readonly Token[]
  from: number
  to: number
}

export interface Edit {
  left: Span
  right: Span
}

export const wholeSpan = (within: readonly Token[]): Span => ({ within, from: 0, to: within.length })
export const spanTokens = ({ within, from, to }: Span) => within.slice(from, to)
export const editSize = ({ left, right }: Edit) => left.to - left.from + right.to - right.from

function spelt(span: Span, hyphen: string): string {
  const keys = spanTokens(span).map((token) => keyOf({ ...token, text: token.text.replaceAll(SOFT_HYPHEN, hyphen) }))
  return keys.join('')
}

/** Only gaps and line breaks differ. */
const isTypesetting = ({ left, right }: Edit) =>
  ['', '-'].some((hyphen) => spelt(left, hyphen) === spelt(right, hyphen))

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
