import type { Box } from '../../PageLayout'

/** In points: less than lies between a tick box and the border of its cell. */
export const TOUCH = 1.1

const isInside = (inner: Box, outer: Box) =>
  inner[0] > outer[0] + TOUCH &&
  inner[1] > outer[1] + TOUCH &&
  inner[2] < outer[2] - TOUCH &&
  inner[3] < outer[3] - TOUCH

/** The nets of boxes whose edges touch. One that lies inside another touches it only at its edge. */
export function joinTouching<T extends { box: Box }>(things: readonly T[]): T[][] {
  // a page has more rows than columns, so that few are open at a time
  const sorted = things.toSorted((a, b) => a.box[1] - b.box[1])
  /** For each thing another one of its net, up to the one that leads it. */
  const leaders = sorted.map((_, index) => index)
  function leaderOf(index: number): number {
    let leader = index
    while (leaders[leader] !== leader) {
      leaders[leader] = leaders[leaders[leader]]
      leader = leaders[leader]
    }
    return leader
  }

  let open: number[] = []
  for (const [index, { box }] of sorted.entries()) {
    open = open.filter((other) => sorted[other].box[3] + TOUCH >= box[1])
    for (const other of open) {
      const { box: before } = sorted[other]
      if (before[0] - box[2] > TOUCH || box[0] - before[2] > TOUCH) continue
      if (!isInside(before, box) && !isInside(box, before)) leaders[leaderOf(index)] = leaderOf(other)
    }
    open.push(index)
  }
  const nets = new Map<number, T[]>()
  for (const [index, thing] of sorted.entries()) {
    const net = nets.get(leaderOf(index))
    if (net) net.push(thing)
    else nets.set(leaderOf(index), [thing])
  }
  return [...nets.values()]
}
