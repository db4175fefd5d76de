import type { CountedText, Stretch } from './CountedText'
import { SEED_LENGTH, type SeedIndex } from './SeedIndex'

/** The same words in both documents, within one passage of each. */
export interface Run {
  left: Stretch
  right: Stretch
}

/** Every run that a passage of the left document has in common with the right one, grown as far as it goes. */
export function findRuns(left: CountedText, passage: Stretch, right: CountedText, rightSeeds: SeedIndex): Run[] {
  const runs: Run[] = []
  /** By the distance between the two positions: where on the left the last run at that distance ended. */
  const grownTo = new Map<number, number>()

  for (let position = passage.from; position + SEED_LENGTH <= passage.to; position++) {
    for (const hit of rightSeeds.placesOf(left.codes, position)) {
      const distance = hit - position
      if (position < (grownTo.get(distance) ?? 0)) continue
      const other = right.passages[right.passageAt[hit]]
      const first = Math.max(passage.from, other.from - distance)
      const end = Math.min(passage.to, other.to - distance)
      let [from, to] = [position, position]
      while (to < end && left.codes[to] === right.codes[to + distance]) to++
      if (to - position < SEED_LENGTH) continue
      while (from > first && left.codes[from - 1] === right.codes[from - 1 + distance]) from--
      grownTo.set(distance, to)
      runs.push({ left: { from, to }, right: { from: from + distance, to: to + distance } })
    }
  }
  return runs
}
