import { maxBy } from 'lodash-es'
import type { CountedText, Stretch } from './CountedText'
import type { Run } from './findRuns'
import type { Phrases } from './Phrases'
import { SEED_LENGTH } from './SeedPlaces'
import { lengthOf } from './stretches'

const CLAUSE_END = /[，,]/
const SENTENCE_END = /[。；！？;!?]/
/** The most commas in what opens a sentence: “在某某项目的实施过程中，我公司承诺，”. What goes over more was copied. */
const MAX_CLAUSE_ENDS = 2

/**
 * Whether a sentence goes on before or after the stretch: in the same clause, or in others of a passage that says more.
 * A title is no sentence, even if it is the stretch.
 */
function isPartOfSentence({ passages, passageAt, tokenAt }: CountedText, stretch: Stretch): boolean {
  const { from, to } = stretch
  const passage = passages[passageAt[from]]
  if (passage.isHeading) return true
  const mayHaveClauses = lengthOf(passage) - lengthOf(stretch) >= SEED_LENGTH
  const isInSentence = (first: number, end: number) => {
    if (first < passage.from || end > passage.to) return false
    const texts = passage.tokens.slice(tokenAt[first], tokenAt[end - 1]).map(({ text }) => text)
    const clauseEnds = texts.filter((text) => CLAUSE_END.test(text)).length
    return clauseEnds <= (mayHaveClauses ? MAX_CLAUSE_ENDS : 0) && !texts.some((text) => SENTENCE_END.test(text))
  }
  return isInSentence(from - 1, to) || isInSentence(from, to + 1)
}

/** Whether a colon follows: what is filled in behind it differs, and what stands before it is the form's. */
export function endsAtColon({ passages, passageAt, tokenAt }: CountedText, { from, to }: Stretch): boolean {
  const next = passages[passageAt[from]].tokens[tokenAt[to - 1] + 1]
  return next?.text === '：' || next?.text === ':'
}

/**
 * Finds what two tenders for one project call alike: the project, its owner, a label of its forms. Such a phrase is all
 * that some otherwise different passages have in common, and part of a sentence in each. A sentence that was copied into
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
    if (!longest || !isPartOfSentence(left, longest.left) || !isPartOfSentence(right, longest.right)) continue
    const others = none.countOthers([longest, ...runs]) - lengthOf(longest.left)
    if (others >= SEED_LENGTH) continue
    const isFormLabel = endsAtColon(left, longest.left) && endsAtColon(right, longest.right)
    names.add(longest.left, isFormLabel ? undefined : seen)
    seen.add(longest.left)
  }
  return names
}
