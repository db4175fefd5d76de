import type { Stretch } from './CountedText'
import type { Run } from './findRuns'
import { SEED_LENGTH, type SeedPlaces } from './SeedPlaces'

/**
 * Phrases that two documents have in common. They are known by their seeds, so that a word more beside one is no matter.
 * `seeds` tells where the left document's stand in the right one.
 */
export class Phrases {
  readonly #has: Uint8Array

  constructor(private readonly seeds: SeedPlaces) {
    this.#has = new Uint8Array(seeds.next.length)
  }

  /** Adds a phrase; with `among`, only as much of it as those phrases have too. */
  add(stretch: Stretch, among?: Phrases) {
    const { first } = this.seeds
    for (let from = stretch.from; from + SEED_LENGTH <= stretch.to; from++) {
      if (!among || among.#has[first[from]]) this.#has[first[from]] = 1
    }
  }

  /** How many words of the runs belong to none of the phrases. What several of them say alike counts once. */
  countOthers(runs: readonly Run[]): number {
    const { first } = this.seeds
    /** The seeds of the runs before. A single one, as most are, has none to remember. */
    const counted = runs.length > 1 ? new Set<number>() : undefined
    let words = 0
    for (const { left: stretch } of runs) {
      const lastSeed = stretch.to - SEED_LENGTH
      let end = stretch.from
      for (let from = stretch.from; from <= lastSeed; from++) {
        if (!this.#has[first[from]] && !counted?.has(first[from])) continue
        words += Math.max(from - end, 0)
        end = from + SEED_LENGTH
      }
      words += stretch.to - end
      if (counted) for (let from = stretch.from; from <= lastSeed; from++) counted.add(first[from])
    }
    return words
  }
}
