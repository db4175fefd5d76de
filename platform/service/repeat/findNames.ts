import { maxBy } from 'lodash-es'
import type { CountedText, Stretch } from './CountedText'
import type { Run } from './findRuns'
import type { Phrases } from './Phrases'
import { SEED_LENGTH } from './SeedPlaces'
import { lengthOf } from './stretches'

const CLAUSE_END = /[，。；！？,;!?]/

/** Whether a clause goes on before or after the stretch. */
function isPartOfClause({ passages, passageAt, tokenAt }: CountedText, { from, to }: Stretch): boolean {
  const passage = passages[passageAt[from]]
  const isInClause = (first: number, end: number) =>
    first >= passage.from &&
    end <= passage.to &&
    !passage.tokens.slice(tokenAt[first], tokenAt[end - 1]).some(({ text }) => CLAUSE_END.test(text))
  return isInClause(from - 1, to) || isInClause(from, to + 1)
}

/** Whether a colon follows: what is filled in behind it differs, and what stands before it is the form's. */
export function isLabel({ passages, passageAt, tokenAt }: CountedText, { from, to }: Stretch): boolean {
  const next = passages[passageAt[from]].tokens[tokenAt[to - 1] + 1]
  return next?.text === '：' || next?.text === ':'
}

/**
 * Finds what two tenders for one project call alike: the project, its owner, a label of its forms. Such a phrase is all
 * that some otherwise different passages have in common, and part of a clause in each. A sentence that was copied into
 * several is whole in one of the documents at least, and so is the cell of a workbook that lists what to look for.
 */
export function findNames(
  joined: readonly Run[][],
  left: CountedText,
  right: CountedText,
  newPhrases: () => Phrases,
): Phrases {
  const [none, seen, names] = [newPhrases(), newPhrases(), newPhrases()]
  for (const runs of joined) {
    const longest = maxBy(runs, (run) => lengthOf(run.left))
    if (!longest || !isPartOfClause(left, longest.left) || !isPartOfClause(right, longest.right)) continue
    const others = none.countOthers([longest, ...runs]) - lengthOf(longest.left)
    if (others >= SEED_LENGTH) continue
    const isFormLabel = isLabel(left, longest.left) && isLabel(right, longest.right)
    names.add(longest.left, isFormLabel ? undefined : seen)
    seen.add(longest.left)
  }
  return names
}
