import { maxBy, range } from 'lodash-es'
import { type CountedText, isLongNumber, type Stretch } from './CountedText'
import type { Run } from './findRuns'
import { isShort } from './isLabel'
import type { Phrases } from './Phrases'
import { SEED_LENGTH } from './SeedPlaces'
import { lengthOf } from './stretches'

const CLAUSE_END = /[，,]/
const SENTENCE_END = /[。；！？;!?]/
/** In words: the most that a sentence says around a name's clause, as in “在某某项目的实施过程中，我公司承诺，”. */
const LONGEST_FRAME = 10
/** In words: the least that it says besides. Who makes a copied promise takes less: “拟派项目技术负责人欧阳文斌”. */
const LEAST_REST = 15

const passageOf = ({ passages, passageAt }: CountedText, { from }: Stretch) => passages[passageAt[from]]

const tokensOf = (text: CountedText, stretch: Stretch) =>
  passageOf(text, stretch).tokens.slice(text.tokenAt[stretch.from], text.tokenAt[stretch.to - 1] + 1)

/** Whether such punctuation stands before the word at a position. */
function isAfter(end: RegExp, { passages, passageAt, tokenAt }: CountedText, at: number): boolean {
  const { tokens } = passages[passageAt[at]]
  for (let place = tokenAt[at - 1] + 1; place < tokenAt[at]; place++) if (end.test(tokens[place].text)) return true
  return false
}

/** Whether a stretch is one clause of one sentence, but for a few words around it. */
function isClause(text: CountedText, stretch: Stretch): boolean {
  let [words, most] = [1, 1]
  for (let at = stretch.from + 1; at < stretch.to; at++) {
    if (isAfter(SENTENCE_END, text, at)) return false
    words = isAfter(CLAUSE_END, text, at) ? 1 : words + 1
    most = Math.max(most, words)
  }
  return lengthOf(stretch) - most <= LONGEST_FRAME
}

/** Whether the sentence around a stretch says so many words more. */
function goesOn(text: CountedText, stretch: Stretch, words: number): boolean {
  const passage = passageOf(text, stretch)
  const length = lengthOf(stretch) + words
  let { from, to } = stretch
  while (to - from < length && from > passage.from && !isAfter(SENTENCE_END, text, from)) from--
  while (to - from < length && to < passage.to && !isAfter(SENTENCE_END, text, to)) to++
  return to - from === length
}

/** Whether a stretch could be a name with the words around it, and is no sentence that was copied. */
function couldBeName(text: CountedText, stretch: Stretch, isTitle: boolean): boolean {
  // a title is no sentence, even if it is the stretch
  if (passageOf(text, stretch).isHeading) return true
  if (!goesOn(text, stretch, 1) || !isClause(text, stretch)) return false
  return isTitle || isShort(tokensOf(text, stretch)) || goesOn(text, stretch, LEAST_REST)
}

/**
 * Whether it is short and a colon follows: what is filled in behind it differs, and what stands before is the form's. A phone
 * or an account is not, though the line's next label follows: “电话：13851765432 传真：”.
 */
export function isFormLabel(text: CountedText, stretch: Stretch): boolean {
  const { tokens } = passageOf(text, stretch)
  const [first, last] = [text.tokenAt[stretch.from], text.tokenAt[stretch.to - 1]]
  if (!/^[：:]$/.test(tokens[last + 1]?.text) || !isShort(tokensOf(text, stretch))) return false
  return !range(first, last + 1).some((place) => isLongNumber(tokens, place))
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
    if (!longest) continue
    const isTitle = passageOf(left, longest.left).isHeading || passageOf(right, longest.right).isHeading
    if (!couldBeName(left, longest.left, isTitle) || !couldBeName(right, longest.right, isTitle)) continue
    const others = none.countOthers([longest, ...runs]) - lengthOf(longest.left)
    if (others >= SEED_LENGTH) continue
    const isLabel = isFormLabel(left, longest.left) && isFormLabel(right, longest.right)
    names.add(longest.left, isLabel ? undefined : seen)
    seen.add(longest.left)
  }
  return names
}
