import { gramsOf, similarity } from '../compare/align/similarity'

const LEAST_SIMILARITY = 0.5

/** From a path's end: the document's own name and the folders next to it. Each is measured against every other one. */
const COMPARED_LENGTH = 500

/** What a name is compared by: the document's own name, then the whole path. */
function describe(name: string) {
  // packed on macOS, an accent is a character of its own
  const path = name.normalize().toLowerCase().slice(-COMPARED_LENGTH)
  return { name, stem: gramsOf(path.replace(/^.*\/|\.[^.]*$/g, '')), path: gramsOf(path) }
}

/**
 * Pairs the files of two folders by name, the most alike first. Where names are equally alike, their folders decide.
 * No file is in two pairs.
 */
export function matchFileNames(left: readonly string[], right: readonly string[]): [string, string][] {
  const others = right.map(describe)
  const candidates = left
    .map(describe)
    .flatMap((a) => others.map((b) => ({ a, b, score: a.name === b.name ? 2 : similarity(a.stem, b.stem) })))
    .filter(({ score }) => score >= LEAST_SIMILARITY)
    .map((candidate) => ({ ...candidate, nearness: similarity(candidate.a.path, candidate.b.path) }))
    .sort((x, y) => y.score - x.score || y.nearness - x.nearness)
  const partners = new Map<string, string>()
  const taken = new Set<string>()
  for (const { a, b } of candidates) {
    if (partners.has(a.name) || taken.has(b.name)) continue
    partners.set(a.name, b.name)
    taken.add(b.name)
  }
  return [...partners].sort(([a], [b]) => left.indexOf(a) - left.indexOf(b))
}
