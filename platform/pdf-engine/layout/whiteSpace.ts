import { boxAround, centerY, heightOf, toReadingFrame } from './boxes'
import { MAX_GAP_BETWEEN_RUNS } from './buildLines'
import type { Box, LayoutLine } from './PageLayout'

/** A line with its box in the reading frame. */
export interface Placed {
  line: LayoutLine
  box: Box
}

/** Lines that white space parts from their neighbours. */
export interface Group {
  items: Placed[]
  box: Box
}

/** The empty stretch between two columns, from left to right. */
export type Gutter = [from: number, to: number]

export const place = (line: LayoutLine): Placed => ({ line, box: toReadingFrame(line.box, line.direction) })
export const itemsOf = (groups: readonly Group[]) => groups.flatMap(({ items }) => items)

/** The lower of the middle values. */
export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[(values.length - 1) >> 1]
}

export const usualSize = (items: readonly Placed[]) => median(items.map(({ line }) => line.fontSize))

/** Top to bottom, cut wherever a level line passes through no text. Boxes count without their margins, which touch. */
export function cutIntoBands(items: readonly Placed[]): Group[] {
  const margin = (box: Box) => heightOf(box) / 5
  return cut(items, 0, ({ box }) => [box[1] + margin(box), box[3] - margin(box)])
}

/** Left to right, cut at every gutter. */
export function cutIntoStrips(items: readonly Placed[], em: number): Group[] {
  return cut(items, MAX_GAP_BETWEEN_RUNS * em, ({ box }) => [box[0], box[2]])
}

export function guttersOf(strips: readonly Group[]): Gutter[] {
  return strips.slice(1).map(({ box }, index) => [strips[index].box[2], box[0]])
}

/** What remains of the gutters where a band's lines reach into them. */
export function narrowGutters(gutters: readonly Gutter[], band: Group, em: number): Gutter[] {
  let remaining = [...gutters]
  for (const { box } of band.items) {
    remaining = remaining
      .flatMap(([from, to]): Gutter[] => [
        [from, Math.min(to, box[0])],
        [Math.max(from, box[2]), to],
      ])
      .filter(([from, to]) => to - from > MAX_GAP_BETWEEN_RUNS * em)
  }
  return remaining
}

/** Row by row from the top, and from the left within a row. */
export function sortByRows(items: readonly Placed[]): Placed[] {
  const middle = ({ box }: Placed): [number, number] => [centerY(box), centerY(box) + heightOf(box) / 3]
  return cut(items, 0, middle).flatMap((row) => row.items.sort((a, b) => a.box[0] - b.box[0]))
}

/** Splits a list before each entry for which `startsAnew` holds. */
export function splitBefore<T>(list: readonly T[], startsAnew: (entry: T, sofar: readonly T[]) => boolean): T[][] {
  const parts: T[][] = []
  for (const entry of list) {
    const current = parts.at(-1)
    if (current && !startsAnew(entry, current)) current.push(entry)
    else parts.push([entry])
  }
  return parts
}

function cut(items: readonly Placed[], minGap: number, spanOf: (item: Placed) => [number, number]): Group[] {
  const groups: Placed[][] = []
  let reach = -Infinity
  for (const { item, span } of items
    .map((item) => ({ item, span: spanOf(item) }))
    .sort((a, b) => a.span[0] - b.span[0])) {
    if (span[0] - reach > minGap) groups.push([])
    groups.at(-1)?.push(item)
    reach = Math.max(reach, span[1])
  }
  return groups.map((members) => ({ items: members, box: boxAround(members) }))
}
