import { minBy } from 'lodash-es'
import { centerX, toReadingFrame } from './boxes'
import { findNarrowColumnGaps } from './findNarrowGutters'
import type { LayoutChar } from './PageLayout'
import { type Group, type Gutter, MAX_GAP_BETWEEN_RUNS, type Placed } from './whiteSpace'

/** In em: the letters of a word stand closer. */
export const LEAST_GAP = 0.1

/** In points. */
const EPSILON = 0.01

const frameOf = ({ box, direction }: LayoutChar) => toReadingFrame(box, direction)

/** The white space between the words of a band, whichever line they belong to. */
export function gapsIn(items: readonly Placed[], em: number): Gutter[] {
  const letters = items
    .flatMap(({ box, line, table }) =>
      table ? [box] : line.chars.filter(({ text }) => text !== ' ').map((char) => frameOf(char)),
    )
    .sort((a, b) => a[0] - b[0])
  const gaps: Gutter[] = []
  let reach = Infinity
  for (const [from, , to] of letters) {
    if (from - reach > LEAST_GAP * em) gaps.push([reach, from])
    reach = reach === Infinity ? to : Math.max(reach, to)
  }
  return gaps
}

export const holds = (at: number) => (gap: Gutter) => gap[0] < at && gap[1] > at

/** Parts of the width from left to right, each with the number of bands that have text all along it. */
function countTexts(gapsOfBands: readonly Gutter[][], bands: readonly Group[]) {
  const changes = bands.flatMap(({ box }, index) => [
    { x: box[0], by: 1 },
    ...gapsOfBands[index].flatMap(([from, to]) => [
      { x: from, by: -1 },
      { x: to, by: 1 },
    ]),
    { x: box[2], by: -1 },
  ])
  let count = 0
  return changes
    .sort((a, b) => a.x - b.x)
    .map(({ x, by }, index) => {
      count += by
      return { from: x, to: changes.at(index + 1)?.x ?? Infinity, count }
    })
}

/** The part that the fewest bands cross, of the white space that some gaps share. */
function leastCrossed(gaps: readonly Gutter[], texts: ReturnType<typeof countTexts>) {
  const [left, right] = [Math.max(...gaps.map(([from]) => from)), Math.min(...gaps.map(([, to]) => to))]
  let best = { from: left, to: right, count: Infinity }
  for (const { from, to, count } of texts) {
    const part = { from: Math.max(from, left), to: Math.min(to, right), count }
    const isWider = part.to - part.from > best.to - best.from
    if (part.to > part.from && (count < best.count || (count === best.count && isWider))) best = part
  }
  return { at: (best.from + best.to) / 2, crossing: best.count }
}

/** The fewest places that part every two texts between which one of these gaps lies. */
function pierce(gaps: readonly Gutter[]): number[] {
  const places: number[] = []
  for (const [from, to] of gaps.toSorted((a, b) => a[1] - b[1])) {
    if (from >= (places.at(-1) ?? -Infinity)) places.push(to - EPSILON)
  }
  return places
}

/**
 * Where the columns of a table meet, from the left, the outer edges left out. The heading of a column of amounts may
 * stand at its left and they at its right, so that no white space need run down between two columns.
 */
export function findColumnEdges(bands: readonly Group[], em: number): number[] {
  const gapsOfBands = bands.map(({ items }) => gapsIn(items, em))
  const texts = countTexts(gapsOfBands, bands)
  const gaps = gapsOfBands.flat()
  const isWide = ([from, to]: Gutter) => to - from > MAX_GAP_BETWEEN_RUNS * em
  const gapsAt = (at: number, others: readonly number[]) =>
    gaps.filter((gap) => holds(at)(gap) && !others.some((other) => holds(other)(gap)))
  /** How an edge fares between the others: by the gaps that only it accounts for, and the lines that run across it. */
  const judge = (edge: number, index: number, edges: readonly number[]) => {
    const own = gapsAt(edge, edges.toSpliced(index, 1))
    const { at, crossing } = leastCrossed(own.filter(isWide), texts)
    return { edge, at, surplus: own.some(isWide) ? own.length - crossing : -Infinity }
  }

  let edges = pierce(gaps.filter(isWide))
  // twice, since an edge that has moved may leave its neighbour free to do so too
  for (let turn = 0; turn < 2 * edges.length; turn++) {
    const index = turn % edges.length
    const { at, surplus } = judge(edges[index], index, edges)
    if (surplus > 0) edges = edges.with(index, at)
  }
  for (;;) {
    const worst = minBy(edges.map(judge), 'surplus')
    if (!worst || worst.surplus > 0) break
    edges = edges.filter((edge) => edge !== worst.edge)
  }
  const needsEdge = (at: number) => gapsAt(at, edges).length > gapsAt(at, []).length / 2
  const narrow = findNarrowColumnGaps(bands, em).map(centerX).filter(needsEdge)
  return [...edges, ...narrow].sort((a, b) => a - b)
}
