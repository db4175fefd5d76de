import { partition } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { spanTokens } from '../../documents/Span'
import { keyOf } from '../../documents/Token'
import type { Counterparts } from '../align/Counterparts'
import type { Change } from './describeChanges'
import { type Edit, TAKES_EXPONENT } from './findEdits'

const signOf = ({ tokens: [first], numbering }: Passage) =>
  numbering === 1 && first.styles?.includes('raised') ? keyOf(first) : undefined

/** The signs of footnotes that have another number in the other document: "7>8". */
export function findRenumberedNotes(pairs: readonly Counterparts[]): Set<string> {
  return new Set(
    pairs.flatMap(({ left: [left], right: [right] }) => {
      const signs = [left && signOf(left), right && signOf(right)]
      return signs[0] && signs[1] && signs[0] !== signs[1] ? [signs.join('>')] : []
    }),
  )
}

/** Tells references that still lead to the same footnotes from the rest of a change: they are only renumbered. */
export function partNoteSigns(change: Change, renumbered: ReadonlySet<string>): Change[] {
  if (renumbered.size === 0 || change.subType) return [change]
  const isReference = ({ left, right }: Edit) => {
    const before = left.within[left.from - 1]
    const signs = [left, right].map((span) => spanTokens(span).map(keyOf).join(' '))
    return before && !TAKES_EXPONENT.test(before.text) && renumbered.has(signs.join('>'))
  }
  const [references, others] = partition(change.edits, isReference)
  if (references.length === 0) return [change]
  const renumbering = { ...change, subType: 'chapter_numeral', edits: references }
  return others.length > 0 ? [{ ...change, edits: others }, renumbering] : [renumbering]
}
