import { countBy, sortBy, sum } from 'lodash-es'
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

/** Packed on macOS, an accent is a character of its own; and Chinese brackets are as good as others. */
const normalize = (text: string) => text.normalize('NFKC').toLowerCase()

/** What a name is compared by: the document's own name, the same without its numbers, and the whole path. */
function describe(name: string) {
  const path = name.slice(-COMPARED_LENGTH)
  const stem = normalize(path.replace(/^.*\/|\.[^.]*$/g, ''))
  const [own, title, whole] = [stem, stem.replace(/\d+/g, '0'), normalize(path)].map((text) => gramsOf(itemsOf(text)))
  return { name, items: ['', ...itemsOf(stem), ''].join('\n'), own, title, whole }
}

/** Gives less weight to what more names of a folder have: "-远航科技" behind each of them makes no two alike. */
function weighByRarity(sides: readonly ReturnType<typeof describe>[][]) {
  const weighers = (['own', 'title'] as const).map((part) => {
    const holders = sides.map((side) => countBy(side.flatMap((name) => [...name[part].counts.keys()])))
    const most = (gram: string) => Math.max(...holders.map((names) => names[gram] ?? 0))
    return (name: ReturnType<typeof describe>): Grams => {
      const counts = new Map([...name[part].counts].map(([gram, count]) => [gram, count / most(gram) ** 2]))
      return { counts, size: sum([...counts.values()]) }
    }
  })
  return sides.map((side) => side.map((name) => ({ ...name, weighed: weighers.map((weigh) => weigh(name)) })))
}

type FileName = ReturnType<typeof weighByRarity>[number][number]

/** Whether one document is called as the other but for an addition in front or behind: "合同1-已盖章". */
const isSame = ({ items: a }: FileName, { items: b }: FileName) =>
  a.startsWith(b) || a.endsWith(b) || b.startsWith(a) || b.endsWith(a)

const areAlike = (a: FileName, b: FileName) =>
  isSame(a, b) ||
  a.weighed.some((own, part) => {
    const other = b.weighed[part]
    return sharedGrams(own, other) >= LEAST_SHARE * Math.min(own.size, other.size)
  })

/** How much two names share. Numbers weigh less than words: attachments get others when one is added before them. */
function shareOf(a: FileName, b: FileName): number {
  if (a.name === b.name) return Number.POSITIVE_INFINITY
  if (isSame(a, b)) return Math.min(a.own.size, b.own.size)
  return (sharedGrams(a.own, b.own) + sharedGrams(a.title, b.title)) / 2
}

/** Whether a name has all that two others share. */
const hasShared = (name: FileName, a: FileName, b: FileName) =>
  (['own', 'title', 'whole'] as const).every((part) =>
    [...a[part].counts.keys()].every((gram) => !b[part].counts.has(gram) || name[part].counts.has(gram)),
  )

/**
 * Pairs the files of two folders by name, the most alike first. Where names are equally alike, the shorter ones go first,
 * then their folders decide. No file is in two pairs.
 */
export function matchFileNames(left: readonly string[], right: readonly string[]): [string, string][] {
  const [ours, theirs] = weighByRarity([left, right].map((names) => names.map(describe)))
  const candidates = ours.flatMap((a) => theirs.filter((b) => areAlike(a, b)).map((b) => ({ a, b })))
  const mostAlikeFirst = sortBy(candidates, [
    ({ a, b }) => -shareOf(a, b),
    ({ a, b }) => a.own.size + b.own.size,
    ({ a, b }) => -similarity(a.whole, b.whole),
  ])
  const partners = new Map<string, string>()
  const taken = new Set<string>()
  for (const { a, b } of mostAlikeFirst) {
    if (partners.has(a.name) || taken.has(b.name)) continue
    // what all contracts are called makes no two of them alike, unless one is called the same but for an addition. What has
    // all of a contract's name is its annex, no other contract: "合同-附件1-初稿" beside "合同-初稿"
    const isOther = (name: FileName) => hasShared(name, a, b) && ![a, b].some((own) => hasShared(name, own, own))
    if (!isSame(a, b) && [...ours, ...theirs].some(isOther)) continue
    partners.set(a.name, b.name)
    taken.add(b.name)
  }
  return [...partners].sort(([a], [b]) => left.indexOf(a) - left.indexOf(b))
}
