/** Two places, one in each of two lists, that could stand for each other, and how much speaks for it. */
export interface Match {
  left: number
  right: number
  weight: number
}

interface Chain {
  last: Match
  weight: number
  before?: Chain
}

const heavier = (a: Chain | undefined, b: Chain | undefined) => (b && (!a || b.weight > a.weight) ? b : a)

/** The matches that weigh most together while none crosses another or shares a place with it, in their order. */
export function heaviestChain(matches: readonly Match[]): Match[] {
  const size = matches.reduce((most, { right }) => Math.max(most, right), 0) + 2
  // a Fenwick tree over the right places: the heaviest chain that ends before a place, in logarithmic time
  const tree: (Chain | undefined)[] = new Array(size)
  function heaviestBefore(right: number) {
    let best: Chain | undefined
    for (let at = right; at > 0; at -= at & -at) best = heavier(best, tree[at])
    return best
  }

  // from the back within one left place, so that its matches cannot build on each other
  for (const last of matches.toSorted((a, b) => a.left - b.left || b.right - a.right)) {
    const before = heaviestBefore(last.right)
    const chain = { last, before, weight: last.weight + (before?.weight ?? 0) }
    for (let at = last.right + 1; at < size; at += at & -at) tree[at] = heavier(tree[at], chain)
  }

  const chosen: Match[] = []
  for (let chain = heaviestBefore(size - 1); chain; chain = chain.before) chosen.push(chain.last)
  return chosen.reverse()
}
