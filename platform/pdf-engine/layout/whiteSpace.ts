import { memoize } from 'lodash-es'
import { boxAround, centerY, heightOf, toReadingFrame } from './boxes'
import type { Box, LayoutLine } from './PageLayout'

/** In em. Pieces of text that are set at different times are one line across less; any more is a gutter. */
export const MAX_GAP_BETWEEN_RUNS = 0.9
/** In em. A gutter this narrow is no wider than some word spaces: only the many lines that it runs through show it. */
export const NARROWEST_GUTTER = 0.4

/** A line with its box in the reading frame. */
export interface Placed {
  line: LayoutLine
  box: Box
  /** A table with a grid takes part in the layout as one item, which has its box and its first line. */
  table?: Table
}

export interface Table {
  box: Box
  isRuled: boolean
  /** Lines part its columns, too. */
  isGrid?: boolean
  rows: ({ box: Box; parts: Part[] } | undefined)[][]
}

/** A table, or a flow: lines that are read from top to bottom. */
export type Part = Placed[] | Table

/** Lines that white space parts from their neighbours. */
export interface Group {
  items: Placed[]
  box: Box
}

/** The white space between two columns, from left to right. */
export type Gutter = [from: number, to: number]

/** How the text of some lines is spaced. */
export interface Spacing {
  /** The usual size of type. */
  em: number
  /** Gutters that are too narrow to be known by their width. */
  narrow: readonly Box[]
}

/** Whether a gap in a line, or between lines side by side, parts columns. */
export function isGutter({ em, narrow }: Spacing, gap: Gutter): boolean {
  const [from, to] = gap
  return to - from > MAX_GAP_BETWEEN_RUNS * em || narrow.some((gutter) => from <= gutter[0] && gutter[2] <= to)
}

/** Kept with the line, since one question after another looks at it. */
export const lineText = memoize(({ chars }: LayoutLine) => chars.map(({ text }) => text).join(''))
lineText.cache = new WeakMap()

export const place = (line: LayoutLine): Placed => ({ line, box: toReadingFrame(line.box, line.direction) })
export const textOf = ({ line }: Placed) => lineText(line)
export const itemsOf = (groups: readonly Group[]) => groups.flatMap(({ items }) => items)

export const joinGroups = (groups: readonly Group[]): Group => ({ items: itemsOf(groups), box: boxAround(groups) })

/** The lower of the middle values. */
export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[(values.length - 1) >> 1]
}

export const usualSize = (items: readonly Placed[]) => median(items.map(({ line }) => line.fontSize))

/** Top to bottom, cut wherever a level line passes through no text. Boxes count without their margins, which touch. */
export function cutIntoBands(items: readonly Placed[]): Group[] {
  const margin = (box: Box) => heightOf(box) / 5
  return cut(items, isParted, ({ box }) => [box[1] + margin(box), box[3] - margin(box)])
}

/** Left to right, cut at every gutter. */
export function cutIntoLanes(items: readonly Placed[], spacing: Spacing): Group[] {
  return cut(
    items,
    (gap) => isGutter(spacing, gap),
    ({ box }) => [box[0], box[2]],
  )
}

export function guttersOf(lanes: readonly Group[]): Gutter[] {
  return lanes.slice(1).map(({ box }, index) => [lanes[index].box[2], box[0]])
}

/** The white space that a band's lines leave in gutters. */
export function freeSpace(gutters: readonly Gutter[], band: Group): Gutter[] {
  let free = [...gutters]
  for (const { box } of band.items) {
    free = free
      .flatMap(([from, to]): Gutter[] => [
        [from, Math.min(to, box[0])],
        [Math.max(from, box[2]), to],
      ])
      .filter(isParted)
  }
  return free
}

/** What remains of the gutters where a band's lines reach into them. */
export const narrowGutters = (gutters: readonly Gutter[], band: Group, spacing: Spacing) =>
  freeSpace(gutters, band).filter((gutter) => isGutter(spacing, gutter))

/** Row by row from the top, and from the left within a row. */
export function sortByRows(items: readonly Placed[]): Placed[] {
  const middle = ({ box }: Placed): [number, number] => [centerY(box), centerY(box) + heightOf(box) / 3]
  return cut(items, isParted, middle).flatMap((row) => row.items.sort((a, b) => a.box[0] - b.box[0]))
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

const isParted = ([from, to]: Gutter) => to > from

function cut(
  items: readonly Placed[],
  parts: (gap: Gutter) => boolean,
  spanOf: (item: Placed) => [number, number],
): Group[] {
  const groups: Placed[][] = []
  let reach = -Infinity
  for (const { item, span } of items
    .map((item) => ({ item, span: spanOf(item) }))
    .sort((a, b) => a.span[0] - b.span[0])) {
    if (parts([reach, span[0]])) groups.push([])
    groups.at(-1)?.push(item)
    reach = Math.max(reach, span[1])
  }
  return groups.map((members) => ({ items: members, box: boxAround(members) }))
}
