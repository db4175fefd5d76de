import type { Stretch } from './CountedText'
import { SEED_LENGTH } from './SeedIndex'

/**
 * Phrases that two documents have in common. They are known by their seeds, so that a word more beside one is no matter.
 * `located` tells where the left document's seeds stand in the right one.
 */
export class Phrases {
  readonly #has: Uint8Array

  constructor(
    private readonly located: Int32Array,
    rightLength: number,
  ) {
    this.#has = new Uint8Array(rightLength)
  }

  /** With `among`, only as much of the stretch as those have too. */
  add(stretch: Stretch, among?: Phrases) {
    for (const seed of this.#seedsOf(stretch)) if (!among || among.#has[seed]) this.#has[seed] = 1
  }

  /** How many words of the stretches belong to none of the phrases. What several of them say alike counts once. */
  countOthers(stretches: readonly Stretch[]): number {
    const counted = new Set<number>()
    let words = 0
    for (const stretch of stretches) {
      const seeds = this.#seedsOf(stretch)
      let end = stretch.from
      for (let offset = 0; offset < seeds.length; offset++) {
        if (!this.#has[seeds[offset]] && !counted.has(seeds[offset])) continue
        const from = stretch.from + offset
        words += Math.max(from - end, 0)
        end = from + SEED_LENGTH
      }
      words += stretch.to - end
      if (stretches.length > 1) for (const seed of seeds) counted.add(seed)
    }
    return words
  }

  #seedsOf({ from, to }: Stretch): Int32Array {
    return this.located.subarray(from, Math.max(to - SEED_LENGTH + 1, from))
  }
}
