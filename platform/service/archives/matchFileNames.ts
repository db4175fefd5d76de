import { gramsOf, similarity } from '../compare/similarity'

const LEAST_SIMILARITY = 0.5

const stem = (name: string) => name.toLowerCase().replace(/^.*\/|\.[^.]*$/g, '')

/** Pairs the files of two folders by name, the most alike first. No file is in two pairs. */
export function matchFileNames(left: readonly string[], right: readonly string[]): [string, string][] {
  const candidates = left
    .flatMap((a) => right.map((b) => ({ a, b, score: a === b ? 2 : similarity(gramsOf(stem(a)), gramsOf(stem(b))) })))
    .filter(({ score }) => score >= LEAST_SIMILARITY)
    .sort((x, y) => y.score - x.score)
  const partners = new Map<string, string>()
  const taken = new Set<string>()
  for (const { a, b } of candidates) {
    if (partners.has(a) || taken.has(b)) continue
    partners.set(a, b)
    taken.add(b)
  }
  return [...partners].sort(([a], [b]) => left.indexOf(a) - left.indexOf(b))
}
