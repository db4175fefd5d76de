/** How often each pair of neighbouring items occurs in a sequence. */
export interface Grams {
  counts: Map<string, number>
  size: number
}

/** The start and the end count as items, so that the shortest sequence has pairs too. */
export function gramsOf(items: Iterable<string>): Grams {
  const counts = new Map<string, number>()
  let [previous, size] = ['', 0]
  for (const item of [...items, '']) {
    const gram = `${previous} ${item}`
    counts.set(gram, (counts.get(gram) ?? 0) + 1)
    previous = item
    size += 1
  }
  return { counts, size }
}

export function sharedGrams(a: Grams, b: Grams): number {
  if (a.counts.size > b.counts.size) return sharedGrams(b, a)
  let shared = 0
  for (const [gram, count] of a.counts) shared += Math.min(count, b.counts.get(gram) ?? 0)
  return shared
}

/** From 0, nothing in common, to 1. */
export const similarity = (a: Grams, b: Grams) => (2 * sharedGrams(a, b)) / (a.size + b.size)
