import type { CountedText } from './CountedText'

/** So many words in a row make a seed. No repeat is shorter. */
export const SEED_LENGTH = 6

/**
 * The places kept of one seed. What stands on every page would otherwise cost the square of the pages; a copy is
 * still found by any of its rarer seeds.
 */
const MAX_PLACES = 32

/** Small enough for the engine to keep as an integer. Whoever follows a hit compares the words themselves. */
export function seedAt(codes: Int32Array, position: number): number {
  let hash = 0
  for (let offset = 0; offset < SEED_LENGTH; offset++)
    hash = Math.imul(hash ^ codes[position + offset], 0x9e3779b1) + (hash >>> 15)
  return hash >>> 2
}

/** The positions at which each seed of a document begins. No seed reaches over the end of a passage. */
export type SeedIndex = ReadonlyMap<number, readonly number[]>

export function indexSeeds({ codes, passages }: CountedText): SeedIndex {
  const index = new Map<number, number[]>()
  for (const { from, to } of passages) {
    for (let position = from; position + SEED_LENGTH <= to; position++) {
      const seed = seedAt(codes, position)
      const places = index.get(seed)
      if (!places) index.set(seed, [position])
      else if (places.length < MAX_PLACES) places.push(position)
    }
  }
  return index
}
