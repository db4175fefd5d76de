import type { CountedText, Stretch } from './CountedText'
import { findLongPieces } from './findLongPieces'
import { findNames, isLabel } from './findNames'
import { cutAtPassages, findRuns, type Run } from './findRuns'
import { Phrases } from './Phrases'
import { SEED_LENGTH, type SeedIndex } from './SeedIndex'
import { countWords, joinStretches, lengthOf } from './stretches'

/** When the runs of two passages make a repeat. */
export interface RepeatRule {
  /** One run must be long enough by itself; else they count together. */
  isExact: boolean
  minWords: number
  /** The least share of the shorter passage, as a fraction. */
  minRatio: number
}

/** What one passage of each document have in common. */
export interface Repeat {
  /** The passages, by their number in each `CountedText`. */
  leftPassage: number
  rightPassage: number
  left: Stretch[]
  right: Stretch[]
  words: number
  /** The share of the shorter passage. */
  ratio: number
}

/** The runs of each two passages that they join. */
function groupByPassages(runs: readonly Run[], left: CountedText, right: CountedText): Run[][] {
  const groups = new Map<number, Run[]>()
  for (const run of runs) {
    const key = left.passageAt[run.left.from] * right.passages.length + right.passageAt[run.right.from]
    const group = groups.get(key)
    if (group) group.push(run)
    else groups.set(key, [run])
  }
  return [...groups.values()]
}

function toRepeat(runs: readonly Run[], left: CountedText, right: CountedText): Repeat {
  const [leftPassage, rightPassage] = [left.passageAt[runs[0].left.from], right.passageAt[runs[0].right.from]]
  const sides = { left: joinStretches(runs.map((run) => run.left)), right: joinStretches(runs.map((run) => run.right)) }
  const words = Math.min(countWords(sides.left), countWords(sides.right))
  const shorter = Math.min(lengthOf(left.passages[leftPassage]), lengthOf(right.passages[rightPassage]))
  return { leftPassage, rightPassage, ...sides, words, ratio: words / shorter }
}

/** One repeat for each two passages that the runs join. */
export const gatherRepeats = (runs: readonly Run[], left: CountedText, right: CountedText): Repeat[] =>
  groupByPassages(runs, left, right).map((own) => toRepeat(own, left, right))

/** The repeats, and each name that both documents use: once, unless a repeat shows it. */
export function findRepeats(
  left: CountedText,
  right: CountedText,
  rightSeeds: SeedIndex,
  { isExact, minWords, minRatio }: RepeatRule,
): { copied: Repeat[]; names: Repeat[] } {
  const located = rightSeeds.locate(left.codes)
  const newPhrases = () => new Phrases(located, right.codes.length)
  const cutRuns = findRuns(left, right, rightSeeds, located).map((run) => cutAtPassages(run, left, right))
  const runs = cutRuns.flat().filter(({ left, isHeading }) => lengthOf(left) >= SEED_LENGTH && !isHeading)
  const known = findNames(groupByPassages(runs, left, right), left, right, newPhrases)
  const countOwn = (some: readonly Run[]) => known.countOthers(some.map((run) => run.left))

  const long = new Set<Run>(cutRuns.flatMap((pieces) => findLongPieces(pieces, countOwn, minWords)))
  const isEnough = (some: readonly Run[]) => some.some((run) => long.has(run)) || countOwn(some) >= minWords
  const copied = groupByPassages(isExact ? [...long] : [...new Set([...long, ...runs])], left, right).filter(isEnough)

  const shown = newPhrases()
  for (const run of copied.flat()) shown.add(run.left)
  const names = runs.filter((run) => {
    const isNew = shown.countOthers([run.left]) >= minWords && !isLabel(left, run.left)
    if (isNew) shown.add(run.left)
    return isNew
  })
  const toRepeats = (joined: readonly Run[][]) =>
    joined.map((own) => toRepeat(own, left, right)).filter(({ ratio }) => ratio >= minRatio)
  return { copied: toRepeats(copied), names: toRepeats(names.map((run) => [run])) }
}
