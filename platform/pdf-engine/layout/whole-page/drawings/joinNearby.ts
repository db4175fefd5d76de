/*
 * Sweeps things from left to right and gathers them by the distance between bounding boxes, so
 * that a thing in the empty middle of a group can join it without being near any member.
 */
import { boxAround } from '../../boxes'
import type { Box } from '../../PageLayout'

interface Group<T> {
  box: Box
  members: T[]
}

/**
 * Boxes that overlap or just touch are near even with a `reach` of 0.
 */
export const areNear = (a: Box, b: Box, reach: number) =>
  a[0] - b[2] <= reach && b[0] - a[2] <= reach && a[1] - b[3] <= reach && b[1] - a[3] <= reach

/** Joins things that stand no further apart than `reach`, and what stands between them. */
export function joinNearby<T extends { box: Box }>(things: readonly T[], reach: number): T[][] {
  const closed: Group<T>[] = []
  let open: Group<T>[] = []
  for (const thing of things.toSorted((a, b) => a.box[0] - b.box[0])) {
    const stillOpen: Group<T>[] = []
    // Later things start no further left, so none of them can itself come within reach of a group
    // closed here.
    for (const group of open) (group.box[2] + reach < thing.box[0] ? closed : stillOpen).push(group)
    open = stillOpen
    let group: Group<T> = { box: thing.box, members: [thing] }
    // one that grows may reach others
    for (let near = 0; near >= 0; ) {
      near = open.findIndex(({ box }) => areNear(box, group.box, reach))
      if (near >= 0) group = merge(group, open.splice(near, 1)[0])
    }
    open.push(group)
  }
  return [...closed, ...open].map(({ members }) => members)
}

function merge<T>(a: Group<T>, b: Group<T>): Group<T> {
  // Moving the shorter list copies fewer members when a large group grows.
  const [small, large] = a.members.length < b.members.length ? [a, b] : [b, a]
  for (const member of small.members) large.members.push(member)
  large.box = boxAround([a, b])
  return large
}
