import { heightOf, toReadingFrame } from './boxes'
import type { Box } from './PageLayout'
import { type Group, type Gutter, NARROWEST_GUTTER, type Placed } from './whiteSpace'

// In em.
/** Of the text beside a gutter. In prose, justified too, wide word spaces meet in seven lines at most. */
const MIN_HEIGHT = 10
/** Where the page before had a column that begins there. */
const MIN_KNOWN_HEIGHT = 2
/** From here on a gutter is known by its width alone. */
const MIN_WIDE = 1.2
/** A gap in the title above the columns may happen to lie in their gutter, but must not make it a narrow one. */
const TITLE_HEIGHT = 4

/** Upright white space that runs through the bands from `start` on; `end` is excluded. */
interface Corridor {
  gutter: Gutter
  start: number
  end: number
  /** Of those bands that have text on both sides of it. */
  height: number
}

const widthOf = ([from, to]: Gutter) => to - from

/** The stretches of a line between its wide spaces. */
function piecesOf({ line, box, table }: Placed, minGap: number): Gutter[] {
  const pieces: Gutter[] = [[box[0], box[2]]]
  if (table) return pieces
  for (const char of line.chars) {
    if (char.text !== ' ') continue
    const [from, , to] = toReadingFrame(char.box, char.direction)
    if (to - from < minGap) continue
    pieces[pieces.length - 1][1] = from
    pieces.push([to, box[2]])
  }
  return pieces
}

/** The white space of a band, with all that lies before its text and behind it. */
function spacesOf({ items }: Group, minGap: number): Gutter[] {
  const spaces: Gutter[] = []
  let reach = -Infinity
  for (const [from, to] of items.flatMap((item) => piecesOf(item, minGap)).sort((a, b) => a[0] - b[0])) {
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
    const longer = new Set<Corridor>()
    const begun: Corridor = { gutter: [-Infinity, Infinity], start: index, end: index, height: 0 }
    const next = spacesOf(band, minGap).flatMap((space) => {
      const height = widthOf(space) === Infinity ? 0 : heightOf(band.box)
      const through: Corridor[] = []
      for (const corridor of [...open, begun]) {
        const from = Math.max(corridor.gutter[0], space[0])
        const to = Math.min(corridor.gutter[1], space[1])
        if (to - from < minGap) continue
        longer.add(corridor)
        // an older one that is as wide goes on for both
        if (through.some(({ gutter }) => gutter[0] <= from && gutter[1] >= to)) continue
        through.push({ ...corridor, gutter: [from, to], end: index + 1, height: corridor.height + height })
      }
      return through
    })
    ended.push(...open.filter((corridor) => !longer.has(corridor)))
    open = next.sort((a, b) => a.start - b.start)
  }
  return [...ended, ...open]
}

const meet = (a: Corridor, b: Corridor) =>
  a.start < b.end && b.start < a.end && a.gutter[0] < b.gutter[1] && b.gutter[0] < a.gutter[1]

/** The gutters that are no wider than a wide word space, and show only by the many lines that they run through. */
export function findNarrowGutters(bands: readonly Group[], em: number, columnStarts: readonly number[]): Box[] {
  const isWide = ({ gutter }: Corridor) => widthOf(gutter) > MIN_WIDE * em
  const isKnown = ({ gutter }: Corridor) => columnStarts.some((x) => Math.abs(x - gutter[1]) < 1)
  const weight = (corridor: Corridor) => corridor.height + (isWide(corridor) ? TITLE_HEIGHT * em : 0)
  const chosen: Corridor[] = []
  const long = findCorridors(bands, NARROWEST_GUTTER * em).filter(
    (corridor) => corridor.height >= (isKnown(corridor) ? MIN_KNOWN_HEIGHT : MIN_HEIGHT) * em,
  )
  for (const corridor of long.sort((a, b) => weight(b) - weight(a))) {
    if (!chosen.some((other) => meet(corridor, other))) chosen.push(corridor)
  }
  return chosen
    .filter((corridor) => !isWide(corridor))
    .map(({ gutter: [from, to], start, end }) => [from, bands[start].box[1], to, bands[end - 1].box[3]])
}
