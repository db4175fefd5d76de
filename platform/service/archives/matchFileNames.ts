import { countBy, sum } from 'lodash-es'
import { type Grams, gramsOf, sharedGrams, similarity } from '../compare/align/similarity'

/**
 * How much of the shorter name two must share. What only the longer one has may tell its state: "合同1-已盖章". Just below
 * half, which names share that differ in a number: there rounding must not decide.
 */
const LEAST_SHARE = 0.49

/** From a path's end: the document's own name and the folders next to it. Each is measured against every other one. */
const COMPARED_LENGTH = 500

/** A name's characters, with each number as one: "合同1" is "合同01", but no more like "合同11" than like "合同2". */
const itemsOf = (name: string) => name.match(/(?!0+\d)\d+|\D/gu) ?? []

/** What a name is compared by: the document's own name, then the whole path. */
function describe(name: string) {
  // packed on macOS, an accent is a character of its own
  const path = name.normalize().toLowerCase().slice(-COMPARED_LENGTH)
  return { name, stem: gramsOf(itemsOf(path.replace(/^.*\/|\.[^.]*$/g, ''))), path: gramsOf(itemsOf(path)) }
}

/** Gives less weight to what more names of a folder have: what all contracts are called makes no two of them alike. */
function weighByRarity(sides: readonly ReturnType<typeof describe>[][]) {
  const holders = sides.map((side) => countBy(side.flatMap(({ stem }) => [...stem.counts.keys()])))
  const weigh = ({ counts }: Grams): Grams => {
    const most = (gram: string) => Math.max(...holders.map((names) => names[gram] ?? 0))
    const weighed = new Map([...counts].map(([gram, count]) => [gram, count / most(gram) ** 2]))
    return { counts: weighed, size: sum([...weighed.values()]) }
  }
  return sides.map((side) => side.map((file) => ({ ...file, stem: weigh(file.stem) })))
}

const areAlike = (a: Grams, b: Grams) => sharedGrams(a, b) >= LEAST_SHARE * Math.min(a.size, b.size)

/**
 * Pairs the files of two folders by name, the most alike first. Where names are equally alike, their folders decide.
 * No file is in two pairs.
 */
export function matchFileNames(left: readonly string[], right: readonly string[]): [string, string][] {
  const [own, others] = weighByRarity([left, right].map((names) => names.map(describe)))
  const candidates = own
    .flatMap((a) => others.filter((b) => areAlike(a.stem, b.stem)).map((b) => ({ a, b })))
    .map(({ a, b }) => ({ a, b, score: a.name === b.name ? 2 : similarity(a.stem, b.stem) }))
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
