import { boxAround, heightOf, toReadingFrame } from './boxes'
import type { Box } from './PageLayout'
import { type Group, type Gutter, NARROWEST_GUTTER } from './whiteSpace'

// In em.
/** Of the text beside a gutter. In prose, justified too, wide word spaces meet in seven lines at most. */
const MIN_HEIGHT = 10
/** Where the page before had a column that begins there, and in a table. */
const MIN_KNOWN_HEIGHT = 2
/** From here on a gutter is known by its width alone. */
const MIN_WIDE = 1.2
/** A gap in the title above the columns may happen to lie in their gutter, but must not make it a narrow one. */
const TITLE_HEIGHT = 4
/** Of a table's bands, which a line over several columns may part. */
const MIN_SHARE = 0.6

/** Upright white space that runs through the bands from `start` on; `end` is excluded. */
interface Corridor {
  from: number
  to: number
  start: number
  end: number
  /** Of those bands that have text on both sides of it. */
  height: number
}

/** The white space of a band, with all that lies before its text and behind it. */
function spacesOf({ items }: Group, minGap: number): Gutter[] {
  const texts: Gutter[] = []
  for (const { line, box, table } of items) {
    let from = box[0]
    for (const char of table ? [] : line.chars) {
      if (char.text !== ' ') continue
      const space = toReadingFrame(char.box, char.direction)
      if (space[2] - space[0] < minGap) continue
      texts.push([from, space[0]])
      from = space[2]
    }
    texts.push([from, box[2]])
  }
  const spaces: Gutter[] = []
  let reach = -Infinity
  for (const [from, to] of texts.sort((a, b) => a[0] - b[0])) {
    if (from - reach >= minGap) spaces.push([reach, from])
    reach = Math.max(reach, to)
  }
  return [...spaces, [reach, Infinity]]
}

function findCorridors(bands: readonly Group[], minGap: number): Corridor[] {
  const ended: Corridor[] = []
  /** Those that reach the current band, the oldest first. */
  let open: Corridor[] = []
  for (const [index, band] of bands.entries()) {
    const next: Corridor[] = []
    const continued = new Set<Corridor>()
    for (const [left, right] of spacesOf(band, minGap)) {
      const height = right - left === Infinity ? 0 : heightOf(band.box)
      /** The widest of the older ones that go on through this space. */
      let [widestFrom, widestTo] = [Infinity, -Infinity]
      for (const corridor of [...open, { from: left, to: right, start: index, end: index, height: 0 }]) {
        const from = Math.max(corridor.from, left)
        const to = Math.min(corridor.to, right)
        if (to - from < minGap) continue
        continued.add(corridor)
        if (from >= widestFrom && to <= widestTo) continue
        next.push({ from, to, start: corridor.start, end: index + 1, height: corridor.height + height })
        if (to - from > widestTo - widestFrom) [widestFrom, widestTo] = [from, to]
      }
    }
    for (const corridor of open) if (!continued.has(corridor)) ended.push(corridor)
    open = next.sort((a, b) => a.start - b.start)
  }
  return [...ended, ...open]
}

const meet = (a: Corridor, b: Corridor) => a.start < b.end && b.start < a.end && a.from < b.to && b.from < a.to

/** Of corridors that meet, the heaviest, unless its width alone makes it a gutter. */
function chooseNarrow(
  corridors: Corridor[],
  bands: readonly Group[],
  em: number,
  weightOf: (corridor: Corridor) => number,
): Box[] {
  const chosen: Corridor[] = []
  for (const corridor of corridors.sort((a, b) => weightOf(b) - weightOf(a))) {
    if (!chosen.some((other) => meet(corridor, other))) chosen.push(corridor)
  }
  return chosen
    .filter(({ from, to }) => to - from <= MIN_WIDE * em)
    .map(({ from, to, start, end }) => [from, bands[start].box[1], to, bands[end - 1].box[3]])
}

/**
 * The gutters that are no wider than a wide word space, and show only by the many lines that they run through. Where the
 * page before had a column that begins there, a few are enough.
 */
export function findNarrowGutters(bands: readonly Group[], em: number, columnStarts: readonly number[]): Box[] {
  if (columnStarts.length === 0 && heightOf(boxAround(bands)) < MIN_HEIGHT * em) return []
  const isKnown = ({ to }: Corridor) => columnStarts.some((x) => Math.abs(x - to) < 1)
  const corridors = findCorridors(bands, NARROWEST_GUTTER * em).filter(
    (corridor) => corridor.height >= (isKnown(corridor) ? MIN_KNOWN_HEIGHT : MIN_HEIGHT) * em,
  )
  return chooseNarrow(corridors, bands, em, ({ from, to, height }) =>
    to - from > MIN_WIDE * em ? height + TITLE_HEIGHT * em : height,
  )
}

/** The same between the columns of a table, which run through most of its rows. */
export function findNarrowColumnGaps(bands: readonly Group[], em: number): Box[] {
  const corridors = findCorridors(bands, NARROWEST_GUTTER * em).filter(
    ({ start, end, height }) => height >= MIN_KNOWN_HEIGHT * em && end - start >= MIN_SHARE * bands.length,
  )
  return chooseNarrow(corridors, bands, em, ({ height }) => height)
}
