import { groupBy } from 'lodash-es'
import type { CountedText, Stretch } from './CountedText'
import { findRuns, type Run } from './findRuns'
import type { SeedIndex } from './SeedIndex'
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

/** One repeat for each two passages that the runs join. */
export function gatherRepeats(runs: readonly Run[], left: CountedText, right: CountedText): Repeat[] {
  const passagesOf = (run: Run) => [left.passageAt[run.left.from], right.passageAt[run.right.from]]
  return Object.values(groupBy(runs, (run) => passagesOf(run).join())).map((own) => {
    const [leftPassage, rightPassage] = passagesOf(own[0])
    const sides = { left: joinStretches(own.map((run) => run.left)), right: joinStretches(own.map((run) => run.right)) }
    const words = Math.min(countWords(sides.left), countWords(sides.right))
    const shorter = Math.min(lengthOf(left.passages[leftPassage]), lengthOf(right.passages[rightPassage]))
    return { leftPassage, rightPassage, ...sides, words, ratio: words / shorter }
  })
}

/** The repeats of each left passage, wherever they stand in the right document. */
export function findRepeats(left: CountedText, right: CountedText, rightSeeds: SeedIndex, rule: RepeatRule): Repeat[] {
  return left.passages.flatMap((passage) => {
    const found = findRuns(left, passage, right, rightSeeds)
    const runs = rule.isExact ? found.filter((run) => lengthOf(run.left) >= rule.minWords) : found
    if (runs.length === 0) return []
    return gatherRepeats(runs, left, right).filter(
      ({ words, ratio }) => words >= rule.minWords && ratio >= rule.minRatio,
    )
  })
}
