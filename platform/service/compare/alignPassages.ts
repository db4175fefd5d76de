import type { Passage } from '../documents/Passage'
import { isPicture } from '../documents/Token'
import { alignSignatures } from './alignSignatures'
import type { Counterparts } from './Counterparts'
import type { Match } from './heaviestChain'
import { joinGaps } from './joinGaps'
import { joinRebroken, takeFragments } from './joinRebroken'
import { MOST_PAIRS, matchEqual, matchSimilar } from './matchPassages'
import { numberRows } from './numberRows'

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

/** Passages that resemble nothing replace those of the same kind that stand in their place. */
function pairByPlace({ left, right }: Counterparts): Counterparts[] {
  const pairs: Counterparts[] = []
  let j = 0
  for (const passage of left) {
    while (j < right.length && isSymbol(right[j]) && !isSymbol(passage)) pairs.push({ left: [], right: [right[j++]] })
    const replaced = right[j]?.kind === passage.kind && isSymbol(right[j]) === isSymbol(passage)
    pairs.push({ left: [passage], right: replaced ? [right[j++]] : [] })
  }
  return pairs.concat(right.slice(j).map((passage) => ({ left: [], right: [passage] })))
}

function alignBySimilarity(stretch: Counterparts): Counterparts[] {
  const { gaps, pairs } = cutAt(stretch, matchSimilar(stretch))
  for (const [index, pair] of pairs.entries()) {
    takeFragments(pair, gaps[index], 'before')
    takeFragments(pair, gaps[index + 1], 'behind')
  }
  return joinRebroken(weave({ gaps, pairs }, pairByPlace))
}

/** Between two anchors. A gap that is too long to weigh every pair in it is first cut at its short, equal passages. */
const alignGap = (gap: Counterparts) =>
  gap.left.length * gap.right.length > MOST_PAIRS
    ? weave(cutAt(gap, matchEqual(gap, false)), alignBySimilarity)
    : alignBySimilarity(gap)

/** Every passage of both documents exactly once, in reading order, beside what stands for it in the other. */
export function alignPassages(left: Passage[], right: Passage[]): Counterparts[] {
  numberRows([left, right])
  const sections = [...new Set([...left, ...right].map(({ section = 0 }) => section))].sort((a, b) => a - b)
  return sections.flatMap((wanted) => {
    const isWanted = ({ section = 0 }: Passage) => section === wanted
    const section = { left: left.filter(isWanted), right: right.filter(isWanted) }
    return alignSignatures(weave(cutAt(section, matchEqual(section, true)), alignGap), alignBySimilarity)
  })
}
