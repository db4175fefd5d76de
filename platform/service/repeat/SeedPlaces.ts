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

/** Turns the places of seeds round: it tells where the seeds of the other document stand in the one. */
export function turnRound({ first, next }: SeedPlaces): SeedPlaces {
  const turned = { first: new Int32Array(next.length).fill(NONE), next: new Int32Array(first.length).fill(NONE) }
  // from the end, so that each seed's places are chained in order
  for (let position = first.length - 1; position >= 0; position--) {
    const place = first[position]
    if (place === NONE) continue
    turned.next[position] = turned.first[place]
    turned.first[place] = position
  }
  // so far only each seed's first place leads back to the one document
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

/** Tells of nearly every seed that a document doesn't have that it hasn't: a bit stands for all seeds of like hashes. */
class SeedFilter {
  readonly #bits: Int32Array

  constructor(codes: Int32Array) {
    this.#bits = new Int32Array(2 ** Math.ceil(Math.log2(codes.length / 4 + 1)))
    for (let position = codes.length - SEED_LENGTH; position >= 0; position--) {
      const hash = hashAt(codes, position)
      this.#bits[(hash >>> 5) & (this.#bits.length - 1)] |= 1 << hash
    }
  }

  mayHave(hash: number): boolean {
    return (this.#bits[(hash >>> 5) & (this.#bits.length - 1)] & (1 << hash)) !== 0
  }
}

/** The places of seeds in a document, as a hash table in typed arrays. */
class SeedTable {
  /** By slot: the seed's first place. */
  readonly #first: Int32Array
  /** By place: the next one of the same seed. */
  readonly next: Int32Array

  constructor(
    private readonly codes: Int32Array,
    places: Int32Array,
  ) {
    this.#first = new Int32Array(2 ** Math.ceil(Math.log2(2 * places.length + 1))).fill(NONE)
    this.next = new Int32Array(codes.length).fill(NONE)
    // from the end, so that each seed's places are chained in order
    for (let index = places.length - 1; index >= 0; index--) {
      const place = places[index]
      const slot = this.#slotOf(codes, place)
      this.next[place] = this.#first[slot]
      this.#first[slot] = place
    }
  }

  find(codes: Int32Array, position: number): number {
    return this.#first[this.#slotOf(codes, position)]
  }

  #slotOf(codes: Int32Array, position: number): number {
    const mask = this.#first.length - 1
    let slot = hashAt(codes, position) & mask
    while (this.#first[slot] !== NONE && !isSameSeed(codes, position, this.codes, this.#first[slot])) {
      slot = (slot + 1) & mask
    }
    return slot
  }
}

/**
 * Finds the seeds of one document in another; a seed may reach over the end of a passage. Only what may stand in both
 * gets into the table: one for the 200,000 seeds of a long tender would be too large for the processor's cache.
 */
export function locateSeeds({ codes }: CountedText, other: CountedText): SeedPlaces {
  const filter = new SeedFilter(codes)
  const shared = new Int32Array(other.codes.length)
  let count = 0
  for (let place = 0; place + SEED_LENGTH <= other.codes.length; place++) {
    if (filter.mayHave(hashAt(other.codes, place))) shared[count++] = place
  }
  const table = new SeedTable(other.codes, shared.subarray(0, count))
  const first = new Int32Array(codes.length).fill(NONE)
  for (let position = 0; position + SEED_LENGTH <= codes.length; position++)
    first[position] = table.find(codes, position)
  return { first, next: table.next }
}
