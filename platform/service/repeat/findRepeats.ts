import { sumBy } from 'lodash-es'
import type { CountedText, Stretch } from './CountedText'
import { findNames, isFormLabel } from './findNames'
import { cutAtPassages, findRuns, type Piece, type Run } from './findRuns'
import { markLongPieces } from './markLongPieces'
import { Phrases } from './Phrases'
import { SEED_LENGTH, type SeedPlaces } from './SeedPlaces'
import { sharesOnlyLabels } from './sharesOnlyLabels'
import { joinStretches, lengthOf } from './stretches'

/** When the runs of two passages make a repeat. */
export interface RepeatRule {
  /** Whether one run must be long enough by itself; else the runs count together. */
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
  /** The groups by left passage. Few passages have more than two: a map for each would cost more than it saves. */
  const known = new Map<number, T[][]>()
  for (const run of runs) {
    const leftPassage = left.passageAt[run.left.from]
    const rightPassage = right.passageAt[run.right.from]
    const own = known.get(leftPassage)
    const group = own?.find((some) => right.passageAt[some[0].right.from] === rightPassage)
    if (group) {
      group.push(run)
      continue
    }
    const started = [run]
    groups.push(started)
    if (own) own.push(started)
    else known.set(leftPassage, [started])
  }
  return groups
}

function toRepeat(runs: readonly Run[], left: CountedText, right: CountedText): Repeat {
  const leftPassage = left.passageAt[runs[0].left.from]
  const rightPassage = right.passageAt[runs[0].right.from]
  const ownLeft = joinStretches(runs.map((run) => run.left))
  const ownRight = joinStretches(runs.map((run) => run.right))
  const words = Math.min(sumBy(ownLeft, lengthOf), sumBy(ownRight, lengthOf))
  const shorter = Math.min(lengthOf(left.passages[leftPassage]), lengthOf(right.passages[rightPassage]))
  return { leftPassage, rightPassage, left: ownLeft, right: ownRight, words, ratio: words / shorter }
}

/** One repeat for each two passages that the runs join. */
export const gatherRepeats = (runs: readonly Run[], left: CountedText, right: CountedText): Repeat[] =>
  groupByPassages(runs, left, right).map((own) => toRepeat(own, left, right))

/**
 * The repeats, and each name that both documents use: once, unless a repeat shows it. `seeds` tells where the left
 * document's stand in the right one; where one stands too often, not all its places are looked at, and `areAll` is false.
 */
export function findRepeats(
  left: CountedText,
  right: CountedText,
  seeds: SeedPlaces,
  { isExact, minWords, minRatio }: RepeatRule,
): { copied: Repeat[]; names: Repeat[]; areAll: boolean } {
  const { runs: whole, areAll } = findRuns(left, right, seeds)
  const cutRuns = whole.map((run) => cutAtPassages(run, left, right))
  const pieces = cutRuns.flat()
  const runs = pieces.filter(({ left, isHeading }) => lengthOf(left) >= SEED_LENGTH && !isHeading)
  const known = findNames(groupByPassages(runs, left, right), left, right, () => new Phrases(seeds))

  for (const together of cutRuns) markLongPieces(together, known, minWords)
  const isEnough = (some: readonly Piece[]) =>
    some.some(({ isLong }) => isLong) || (known.countOthers(some) >= minWords && !sharesOnlyLabels(some, left))
  const counted = pieces.filter(({ isLong }) => isLong)
  if (!isExact) counted.push(...runs.filter(({ isLong }) => !isLong))
  const copied = groupByPassages(counted, left, right).filter(isEnough)

  const shown = new Phrases(seeds)
  for (const run of copied.flat()) shown.add(run.left)
  const names = runs.filter((run) => {
    const isNew = shown.countOthers([run]) >= minWords && !isFormLabel(left, run.left)
    if (isNew) shown.add(run.left)
    return isNew
  })
  const toRepeats = (joined: readonly Run[][]) =>
    joined.map((own) => toRepeat(own, left, right)).filter(({ ratio }) => ratio >= minRatio)
  return { copied: toRepeats(copied), names: toRepeats(names.map((run) => [run])), areAll }
}
