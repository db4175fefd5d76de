import type { CountedText } from './CountedText'

/** So many words in a row make a seed. No repeat is shorter. */
export const SEED_LENGTH = 6

/**
 * So many places of one seed are looked at. What stands on every page would otherwise cost the square of the pages; a
 * copy is still found by any of its rarer seeds.
 */
export const MAX_PLACES = 20
export const NONE = -1

/** Where the seeds of one document stand in another. */
export interface SeedPlaces {
  /** By position in the one: its seed's first place in the other, the same number for the same seed, or `NONE`. */
  first: Int32Array
  /** By place in the other: the next place of the same seed, or `NONE`. */
  next: Int32Array
}

/** The same told the other way round: where the seeds of the other document stand in the one. */
export function turnRound({ first, next }: SeedPlaces): SeedPlaces {
  const turned = { first: new Int32Array(next.length).fill(NONE), next: new Int32Array(first.length).fill(NONE) }
  // from the end, so that each seed's places are chained in order
  for (let position = first.length - 1; position >= 0; position--) {
    const place = first[position]
    if (place === NONE) continue
    turned.next[position] = turned.first[place]
    turned.first[place] = position
  }
  // so far only each seed's first place has it
  for (let place = 0; place < next.length; place++) {
    if (next[place] !== NONE) turned.first[next[place]] = turned.first[place]
  }
  return turned
}

function isSameSeed(codes: Int32Array, position: number, others: Int32Array, place: number): boolean {
  for (let offset = 0; offset < SEED_LENGTH; offset++) {
    if (codes[position + offset] !== others[place + offset]) return false
  }
  return true
}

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
  readonly #codes: Int32Array
  /** By slot: the seed's first position. */
  readonly #first: Int32Array
  /** By position: the next one with the same seed. */
  readonly #next: Int32Array

  constructor({ codes }: CountedText) {
    this.#codes = codes
    const slots = 2 ** Math.ceil(Math.log2(2 * codes.length + 1))
    this.#first = new Int32Array(slots).fill(NONE)
    this.#next = new Int32Array(codes.length).fill(NONE)
    // from the end, so that each seed's positions are chained in order
    for (let position = codes.length - SEED_LENGTH; position >= 0; position--) {
      const slot = this.#slotOf(codes, position)
      this.#next[position] = this.#first[slot]
      this.#first[slot] = position
    }
  }

  /** Where another document's seeds stand in this one. */
  locate({ codes }: CountedText): SeedPlaces {
    const first = new Int32Array(codes.length).fill(NONE)
    for (let position = 0; position + SEED_LENGTH <= codes.length; position++) {
      first[position] = this.#first[this.#slotOf(codes, position)]
    }
    return { first, next: this.#next }
  }

  #slotOf(codes: Int32Array, position: number): number {
    const mask = this.#first.length - 1
    let slot = hashAt(codes, position) & mask
    while (this.#first[slot] !== NONE && !isSameSeed(codes, position, this.#codes, this.#first[slot])) {
      slot = (slot + 1) & mask
    }
    return slot
  }
}
