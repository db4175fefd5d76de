import { diffArrays } from 'diff'
import { type Counterparts, type Passage, tokensOf } from './Passage'
import { gramsOf, sharedGrams, similarity } from './similarity'
import { keyOf } from './Token'

const LEAST_SIMILARITY = 0.35
/** Bounds the work on two unrelated documents: at most this many pairs of one gap are measured. */
const MOST_PAIRS = 60_000
/** Beyond this many steps a search for the longest common order takes seconds. */
const MOST_EDITS = 4000
/** This many pairs of words do not turn up in the neighbouring paragraph by chance. */
const LEAST_MOVED = 6

type Match = [left: number, right: number]

const gramsOfPassages = (passages: Passage[]) => gramsOf(tokensOf(passages).map(keyOf))

/** Without its number, so that a passage stays itself when the ones before it are renumbered. */
const contentOf = ({ tokens, numbering, cells }: Passage) =>
  (cells ?? [{ tokens: tokens.slice(numbering) }]).map((cell) => cell.tokens.map(keyOf).join(' ')).join('\t')

/** The passages that both documents have, word for word and in the same order. */
function matchEqual(left: Passage[], right: Passage[]): Match[] {
  const [leftKeys, rightKeys] = [left.map(contentOf), right.map(contentOf)]
  // leaving out what the other side lacks keeps the search short however much was changed
  const inBoth = (own: string[], other: Set<string>) => [...own.keys()].filter((index) => other.has(own[index]))
  const [a, b] = [inBoth(leftKeys, new Set(rightKeys)), inBoth(rightKeys, new Set(leftKeys))]
  const changes = diffArrays(
    a.map((index) => leftKeys[index]),
    b.map((index) => rightKeys[index]),
    { maxEditLength: MOST_EDITS },
  )
  const matches: Match[] = []
  let [i, j] = [0, 0]
  for (const { added, removed, count } of changes ?? []) {
    if (added) j += count
    else if (removed) i += count
    else for (let step = 0; step < count; step++) matches.push([a[i++], b[j++]])
  }
  return matches
}

/** The passages that resemble each other: the best pairs first, and none that crosses an earlier one. */
function matchSimilar(left: Passage[], right: Passage[]): Match[] {
  const [a, b] = [left, right].map((side) => side.map((passage) => gramsOfPassages([passage])))
  const reach = Math.ceil(MOST_PAIRS / 2 / a.length)
  const candidates: { match: Match; weight: number }[] = []
  a.forEach((grams, i) => {
    const middle = Math.round((i * b.length) / a.length)
    for (let j = Math.max(0, middle - reach); j < Math.min(b.length, middle + reach + 1); j++) {
      const score = similarity(grams, b[j])
      if (score >= LEAST_SIMILARITY) candidates.push({ match: [i, j], weight: score - Math.abs(j - middle) * 1e-6 })
    }
  })
  const matches: Match[] = []
  for (const { match } of candidates.sort((x, y) => y.weight - x.weight)) {
    if (matches.every(([i, j]) => (i - match[0]) * (j - match[1]) > 0)) matches.push(match)
  }
  return matches.sort((x, y) => x[0] - y[0])
}

/** The matched passages as counterparts, and between them whatever `fill` makes of the rest. */
function weave(left: Passage[], right: Passage[], matches: Match[], fill: (gap: Counterparts) => Counterparts[]) {
  let [i, j] = [0, 0]
  return [...matches, [left.length, right.length]].flatMap(([nextI, nextJ]) => {
    const filled = nextI > i || nextJ > j ? fill({ left: left.slice(i, nextI), right: right.slice(j, nextJ) }) : []
    ;[i, j] = [nextI + 1, nextJ + 1]
    return nextI < left.length ? [...filled, { left: [left[nextI]], right: [right[nextJ]] }] : filled
  })
}

/** Passages that resemble nothing replace those of the same kind that stand in their place. */
function pairByPlace({ left, right }: Counterparts): Counterparts[] {
  const pairs: Counterparts[] = []
  let j = 0
  for (const passage of left) {
    const replaced = right[j]?.kind === passage.kind
    pairs.push({ left: [passage], right: replaced ? [right[j++]] : [] })
  }
  return pairs.concat(right.slice(j).map((passage) => ({ left: [], right: [passage] })))
}

const shared = ({ left, right }: Counterparts) => sharedGrams(gramsOfPassages(left), gramsOfPassages(right))

/** True when text went from one to the other: the same words were broken into paragraphs differently. */
function belongTogether(a: Counterparts, b: Counterparts, both: Counterparts): boolean {
  const passages = [...both.left, ...both.right]
  if (both.left.length === 0 || both.right.length === 0 || passages.every(({ kind }) => kind === 'row')) return false
  const shortest = Math.min(...[a, b].map(({ left, right }) => tokensOf(left).length + tokensOf(right).length))
  return shared(both) - shared(a) - shared(b) >= Math.min(LEAST_MOVED, shortest * 0.6)
}

function joinRebroken(pairs: Counterparts[]): Counterparts[] {
  const joined: Counterparts[] = []
  for (let current of pairs) {
    for (let last = joined.at(-1); last; last = joined.at(-1)) {
      const both = { left: [...last.left, ...current.left], right: [...last.right, ...current.right] }
      if (!belongTogether(last, current, both)) break
      current = both
      joined.pop()
    }
    joined.push(current)
  }
  return joined
}

function alignSection({ left, right }: Counterparts): Counterparts[] {
  return weave(left, right, matchEqual(left, right), (gap) =>
    joinRebroken(weave(gap.left, gap.right, matchSimilar(gap.left, gap.right), pairByPlace)),
  )
}

/** Every passage of both documents exactly once, in reading order, beside what stands for it in the other. */
export function alignPassages(left: Passage[], right: Passage[]): Counterparts[] {
  const sections = [...new Set([...left, ...right].map(({ section = 0 }) => section))].sort((a, b) => a - b)
  return sections.flatMap((wanted) => {
    const isWanted = ({ section = 0 }: Passage) => section === wanted
    return alignSection({ left: left.filter(isWanted), right: right.filter(isWanted) })
  })
}
