import type { Passage } from '../../documents/Passage'
import type { Counterparts } from './Counterparts'
import type { Match } from './heaviestChain'
import { matchedBy, numberOf } from './matchPassages'

/** Tells of two places in a list of passages whether it makes no difference which of the two is taken. */
function findTwins(passages: readonly Passage[]) {
  const contents = passages.map((passage) => `${numberOf(passage)}\t${matchedBy(passage)}`)
  return (a: number, b: number) => contents[a] === contents[b] && passages[a].table === passages[b].table
}

/**
 * Where one of several equal rows changes, it is chance which of the others were matched: the left may lack a
 * counterpart in one gap between two matches, and the right in another. With twins in place of the matched ones both
 * stand in one gap, as the one change that it is.
 */
export function joinGaps({ left, right }: Counterparts, found: readonly Match[]): Match[] {
  const matches = [...found, { left: left.length, right: right.length, weight: 0 }]
  const sides = [
    { side: 'left', step: -1, areTwins: findTwins(left) },
    { side: 'right', step: 1, areTwins: findTwins(right) },
  ] as const

  /** Moves so many passages of the left's surplus from the gap before one match to that before another, if it can. */
  function move(count: number, from: number, to: number): boolean {
    const between = matches.slice(from, to)
    const movable = sides.find(({ side, step, areTwins }) =>
      between.every((match) => areTwins(match[side], match[side] + step * count)),
    )
    if (!movable) return false
    const { side, step } = movable
    for (const [at, match] of between.entries()) matches[from + at] = { ...match, [side]: match[side] + step * count }
    return true
  }

  // the gaps so far in which the left has more passages than the right, or fewer, each by the match behind it
  const uneven: { gap: number; surplus: number }[] = []
  for (let gap = 0; gap < matches.length; gap++) {
    const before = matches[gap - 1] ?? { left: -1, right: -1 }
    let surplus = matches[gap].left - before.left - (matches[gap].right - before.right)
    for (let last = uneven.at(-1); last && last.surplus * surplus < 0; last = uneven.at(-1)) {
      const count = Math.sign(last.surplus) * Math.min(Math.abs(last.surplus), Math.abs(surplus))
      if (!move(count, last.gap, gap)) break
      last.surplus -= count
      surplus += count
      if (last.surplus === 0) uneven.pop()
    }
    if (surplus !== 0) uneven.push({ gap, surplus })
  }
  return matches.slice(0, -1)
}
