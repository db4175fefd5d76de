import { sumBy } from 'lodash-es'
import type { CountedText, Stretch } from './CountedText'
import { findLongPieces } from './findLongPieces'
import { findNames, isLabel } from './findNames'
import { cutAtPassages, findRuns, type Piece, type Run } from './findRuns'
import { Phrases } from './Phrases'
import { SEED_LENGTH, type SeedPlaces } from './SeedPlaces'
import { joinStretches, lengthOf } from './stretches'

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
function groupByPassages<T extends Run>(runs: readonly T[], left: CountedText, right: CountedText): T[][] {
  const groups: T[][] = []
  /** By left passage, then by right passage: one map of all pairs can grow so large that it slows the whole check. */
  const known = new Map<number, Map<number, T[]>>()
  for (const run of runs) {
    const [leftPassage, rightPassage] = [left.passageAt[run.left.from], right.passageAt[run.right.from]]
    const own = known.get(leftPassage) ?? new Map<number, T[]>()
    known.set(leftPassage, own)
    const group = own.get(rightPassage)
    if (group) group.push(run)
    else {
      const started = [run]
      own.set(rightPassage, started)
      groups.push(started)
    }
  }
  return groups
}

function toRepeat(runs: readonly Run[], left: CountedText, right: CountedText): Repeat {
  const [leftPassage, rightPassage] = [left.passageAt[runs[0].left.from], right.passageAt[runs[0].right.from]]
  const sides = { left: joinStretches(runs.map((run) => run.left)), right: joinStretches(runs.map((run) => run.right)) }
  const words = Math.min(sumBy(sides.left, lengthOf), sumBy(sides.right, lengthOf))
  const shorter = Math.min(lengthOf(left.passages[leftPassage]), lengthOf(right.passages[rightPassage]))
  return { leftPassage, rightPassage, ...sides, words, ratio: words / shorter }
}

/** One repeat for each two passages that the runs join. */
export const gatherRepeats = (runs: readonly Run[], left: CountedText, right: CountedText): Repeat[] =>
  groupByPassages(runs, left, right).map((own) => toRepeat(own, left, right))

/**
 * The repeats, and each name that both documents use: once, unless a repeat shows it. `seeds` tells where the left
 * document's stand in the right one.
 */
export function findRepeats(
  left: CountedText,
  right: CountedText,
  seeds: SeedPlaces,
  { isExact, minWords, minRatio }: RepeatRule,
): { copied: Repeat[]; names: Repeat[] } {
  const newPhrases = () => new Phrases(seeds)
  const cutRuns = findRuns(left, right, seeds).map((run) => cutAtPassages(run, left, right))
  const runs = cutRuns.flat().filter(({ left, isHeading }) => lengthOf(left) >= SEED_LENGTH && !isHeading)
  const known = findNames(groupByPassages(runs, left, right), left, right, newPhrases)
  const countOwn = (some: readonly Run[]) => known.countOthers(some.map((run) => run.left))

  const long = cutRuns.flatMap((pieces) => findLongPieces(pieces, countOwn, minWords))
  for (const piece of long) piece.isLong = true
  const isEnough = (some: readonly Piece[]) => some.some(({ isLong }) => isLong) || countOwn(some) >= minWords
  const counted = isExact ? long : [...long, ...runs.filter(({ isLong }) => !isLong)]
  const copied = groupByPassages(counted, left, right).filter(isEnough)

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
