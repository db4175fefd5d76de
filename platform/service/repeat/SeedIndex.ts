import type { CountedText } from './CountedText'

/** So many words in a row make a seed. No repeat is shorter. */
export const SEED_LENGTH = 6

/**
 * So many places of one seed are looked at. What stands on every page would otherwise cost the square of the pages; a
 * copy is still found by any of its rarer seeds.
 */
export const MAX_PLACES = 20
export const NONE = -1

function hashAt(codes: Int32Array, position: number): number {
  let hash = 0
  for (let offset = 0; offset < SEED_LENGTH; offset++) {
    hash = Math.imul(hash ^ codes[position + offset], 0x9e3779b1)
    hash ^= hash >>> 15
  }
  return hash
}

/**
 * Where each seed of a document begins; it may reach over the end of a passage. A hash table in typed arrays: a long
 * tender has 200,000 seeds, and all documents of a project are held at once.
 */
export class SeedIndex {
  /** By slot: the seed's hash, and its first position. */
  readonly #hashes: Int32Array
  readonly #first: Int32Array
  /** By position: the next one with the same seed. */
  readonly #next: Int32Array

  constructor({ codes }: CountedText) {
    const slots = 2 ** Math.ceil(Math.log2(2 * codes.length + 1))
    this.#hashes = new Int32Array(slots)
    this.#first = new Int32Array(slots).fill(NONE)
    this.#next = new Int32Array(codes.length)
    // from the end, so that each seed's positions are chained in order
    for (let position = codes.length - SEED_LENGTH; position >= 0; position--) {
      const hash = hashAt(codes, position)
      const slot = this.#slotOf(hash)
      this.#hashes[slot] = hash
      this.#next[position] = this.#first[slot]
      this.#first[slot] = position
    }
  }

  /**
   * Where each seed of another document first stands in this one: the same number for the same seed, or `NONE`. Whoever
   * follows a hit compares the words themselves.
   */
  locate(codes: Int32Array): Int32Array {
    const places = new Int32Array(codes.length).fill(NONE)
    for (let position = 0; position + SEED_LENGTH <= codes.length; position++) {
      places[position] = this.#first[this.#slotOf(hashAt(codes, position))]
    }
    return places
  }

  /** The next place of the seed that stands here, or `NONE`. */
  placeAfter(place: number): number {
    return this.#next[place]
  }

  #slotOf(hash: number): number {
    const mask = this.#first.length - 1
    let slot = hash & mask
    while (this.#first[slot] !== NONE && this.#hashes[slot] !== hash) slot = (slot + 1) & mask
    return slot
  }
}
