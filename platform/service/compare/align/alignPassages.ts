import type { Passage } from '../../documents/Passage'
import { isPicture } from '../../documents/Token'
import { alignSignatures } from './alignSignatures'
import type { Counterparts } from './Counterparts'
import { findSharedColumns } from './findSharedColumns'
import { findTablesApart, type MayPair } from './findTablesApart'
import type { Match } from './heaviestChain'
import { joinGaps } from './joinGaps'
import { joinRebroken, takeFragments } from './joinRebroken'
import { joinSameTexts } from './joinSameTexts'
import { MOST_PAIRS, matchEqual, matchSimilar } from './matchPassages'
import { numberRows } from './numberRows'
import { pairBoxes } from './pairBoxes'

/** The matched passages as pairs, and the gaps around them: one before each pair, and one behind the last. */
function cutAt({ left, right }: Counterparts, found: Match[]) {
  const matches = joinGaps({ left, right }, found)
  const gaps = [...matches, { left: left.length, right: right.length }].map((next, index): Counterparts => {
    const last = matches[index - 1] ?? { left: -1, right: -1 }
    return { left: left.slice(last.left + 1, next.left), right: right.slice(last.right + 1, next.right) }
  })
  return {
    gaps,
    pairs: matches.map((match): Counterparts => ({ left: [left[match.left]], right: [right[match.right]] })),
  }
}

/** The pairs, and between them whatever `fill` makes of the gaps. */
const weave = ({ gaps, pairs }: ReturnType<typeof cutAt>, fill: (gap: Counterparts) => Counterparts[]) =>
  gaps.flatMap((gap, index) => [...fill(gap), ...pairs.slice(index, index + 1)])

/** Pictures or a tick, which do not stand in the place of words. */
const isSymbol = ({ tokens }: Passage) =>
  (tokens.length > 0 && tokens.every(isPicture)) || (tokens.length === 1 && /^\p{S}$/u.test(tokens[0].text))

const beginsTable = (row: Passage) => row.table?.rows[0] === row

/** Passages that resemble nothing replace those of the same kind that stand in their place. */
function pairByPlace({ left, right }: Counterparts, mayPair: MayPair): Counterparts[] {
  const pairs: Counterparts[] = []
  let j = 0
  for (const passage of left) {
    const comesFirst = (other: Passage) =>
      (isSymbol(other) && !isSymbol(passage)) ||
      // footnotes come behind all the text
      (!other.isNote && passage.isNote) ||
      // the last row of a table comes before the first one of the next
      (!mayPair(passage, other) && beginsTable(passage) && !beginsTable(other))
    while (j < right.length && comesFirst(right[j])) pairs.push({ left: [], right: [right[j++]] })
    const replaced =
      right[j]?.kind === passage.kind &&
      !right[j].isNote === !passage.isNote &&
      isSymbol(right[j]) === isSymbol(passage) &&
      mayPair(passage, right[j])
    pairs.push({ left: [passage], right: replaced ? [right[j++]] : [] })
  }
  return pairs.concat(right.slice(j).map((passage) => ({ left: [], right: [passage] })))
}

function alignBySimilarity(stretch: Counterparts, mayPair: MayPair): Counterparts[] {
  const { gaps, pairs } = cutAt(stretch, matchSimilar(stretch, mayPair))
  for (const [index, pair] of pairs.entries()) {
    takeFragments(pair, gaps[index], 'before')
    takeFragments(pair, gaps[index + 1], 'behind')
  }
  return joinRebroken(weave({ gaps, pairs }, (gap) => pairByPlace(gap, mayPair)))
}

const replace = ({ left, right }: Counterparts, by: ReadonlyMap<Passage, Passage>): Counterparts => ({
  left: left.map((passage) => by.get(passage) ?? passage),
  right: right.map((passage) => by.get(passage) ?? passage),
})

/** `parts` has what some rows are aligned by, if that is only a part of them. */
function alignSection(
  section: Counterparts,
  mayPair: MayPair = () => true,
  parts: ReadonlyMap<Passage, Passage> = new Map(),
): Counterparts[] {
  const align = (stretch: Counterparts) => alignBySimilarity(stretch, mayPair)
  /** Between two anchors. A gap that is too long to weigh every pair in it is first cut at its short, equal passages. */
  const alignGap = (gap: Counterparts) =>
    gap.left.length * gap.right.length > MOST_PAIRS
      ? weave(cutAt(gap, matchEqual(gap, mayPair, false)), align)
      : align(gap)
  const aligned = replace(section, parts)
  const wholes = new Map(Array.from(parts, ([whole, part]) => [part, whole]))
  const pairs = weave(cutAt(aligned, matchEqual(aligned, mayPair, true)), alignGap).map((pair) => replace(pair, wholes))
  // signatures are cut into passages of their own, which must have all that their rows say
  return pairBoxes(joinSameTexts(alignSignatures(pairs, align)))
}

/** Every passage of both documents exactly once, in reading order, beside what stands for it in the other. */
export function alignPassages(left: Passage[], right: Passage[]): Counterparts[] {
  numberRows([left, right])
  const sections = [...new Set([...left, ...right].map(({ section = 0 }) => section))].sort((a, b) => a - b)
  return sections.flatMap((wanted) => {
    const isWanted = ({ section = 0 }: Passage) => section === wanted
    const section = { left: left.filter(isWanted), right: right.filter(isWanted) }
    const pairs = alignSection(section)
    const [mayPair, parts] = [findTablesApart(pairs), findSharedColumns(pairs)]
    return mayPair || parts.size > 0 ? alignSection(section, mayPair, parts) : pairs
  })
}
