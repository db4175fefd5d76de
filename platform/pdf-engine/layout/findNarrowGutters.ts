import { boxAround, heightOf, toReadingFrame, widthOf } from './boxes'
import { textStart } from './joinNumberings'
import type { Box } from './PageLayout'
import { type Group, type Gutter, NARROWEST_GUTTER, type Placed } from './whiteSpace'

// In em.
/** The height of the text beside a gutter. In prose, justified too, wide word spaces meet in seven lines at most. */
const MIN_HEIGHT = 10
/** That height is enough where the page before had a column that begins there, and in a table. */
const MIN_KNOWN_HEIGHT = 2
/** From here on a gutter is known by its width alone. */
const MIN_WIDE = 1.2
/** A gap in the title above the columns may happen to lie in their gutter, but must not make it a narrow one. */
const TITLE_HEIGHT = 4
/** How much wider than a tight word space a gutter is, which shows in lines of some words only. */
const WORD_SPACE_EXCESS = 1.1
const MIN_WORD_SPACES = 3
/** The gutters of a table run through this share of its bands: lines over several columns may part them. */
const MIN_SHARE = 0.6

/** Upright white space that runs through the bands from `start` on; `end` is excluded. */
interface Corridor {
  from: number
  to: number
  start: number
  end: number
  /** The height of those bands that have text on both sides of it. */
  height: number
  /** It, or a part of it, runs through the next band, too. */
  goesOn?: true
}

interface SpacedText {
  box: Box
  /** The gaps between its words. */
  spaces: Box[]
}

function withSpaces({ line, box, table }: Placed, from: number): SpacedText {
  const spaces = table ? [] : line.chars.slice(from).filter(({ text }) => text === ' ')
  return { box, spaces: spaces.map((space) => toReadingFrame(space.box, space.direction)) }
}

/** A typewriter's word spaces are all as wide as narrow gutters. Justified lines have some that are tight. */
function narrowestGap(texts: readonly SpacedText[], em: number): number {
  const wordSpaces = texts
    .filter(({ spaces }) => spaces.length >= MIN_WORD_SPACES)
    .map(({ spaces }) => Math.min(...spaces.map(widthOf)))
    .sort((a, b) => a - b)
  const tight = wordSpaces[wordSpaces.length >> 2] ?? 0
  return Math.max(NARROWEST_GUTTER * em, WORD_SPACE_EXCESS * tight)
}

/** The white space of a band, with all that lies before its text and behind it. */
function gapsOf(texts: readonly SpacedText[], minGap: number): Gutter[] {
  const pieces: Gutter[] = []
  for (const { box, spaces } of texts) {
    let [from] = box
    for (const space of spaces) {
      if (widthOf(space) < minGap) continue
      pieces.push([from, space[0]])
      from = space[2]
    }
    pieces.push([from, box[2]])
  }
  const gaps: Gutter[] = []
  let reach = -Infinity
  for (const [from, to] of pieces.sort((a, b) => a[0] - b[0])) {
    if (from - reach >= minGap) gaps.push([reach, from])
    reach = Math.max(reach, to)
  }
  return [...gaps, [reach, Infinity]]
}

const isCovered = (corridors: readonly Corridor[], from: number, to: number) =>
  corridors.some((other) => other.from <= from && other.to >= to)

/** What of corridors runs through the gaps of the next band, of that `height`. Both lists begin with the oldest. */
function goOn(
  corridors: readonly Corridor[],
  gaps: readonly Gutter[],
  { minGap, height }: { minGap: number; height: number },
): Corridor[] {
  const next: Corridor[] = []
  for (const corridor of corridors) {
    for (const [left, right] of gaps) {
      if (right <= corridor.from || left >= corridor.to) continue
      const from = Math.max(corridor.from, left)
      const to = Math.min(corridor.to, right)
      if (to - from < minGap) continue
      corridor.goesOn = true
      // an older one that is as wide says all that this one does
      if (isCovered(next, from, to)) continue
      const added = right - left === Infinity ? 0 : height
      next.push({ from, to, start: corridor.start, end: corridor.end + 1, height: corridor.height + added })
    }
  }
  return next
}

/** `startOf` tells from which character on a line may have gutters. */
function findCorridors(bands: readonly Group[], em: number, startOf: (item: Placed) => number): Corridor[] {
  const texts = bands.map(({ items }) => items.map((item) => withSpaces(item, startOf(item))))
  const minGap = narrowestGap(texts.flat(), em)
  const gapsOfBands = texts.map((text) => gapsOf(text, minGap))
  // most pages have nothing but their margins
  if (gapsOfBands.every((gaps) => gaps.length <= 2)) return []
  const ended: Corridor[] = []
  /** The corridors that reach the current band. */
  let open: Corridor[] = []
  gapsOfBands.forEach((gaps, index) => {
    const begun = gaps.map(([from, to]): Corridor => ({ from, to, start: index, end: index, height: 0 }))
    const next = goOn([...open, ...begun], gaps, { minGap, height: heightOf(bands[index].box) })
    for (const corridor of open) if (!corridor.goesOn) ended.push(corridor)
    open = next
  })
  return [...ended, ...open]
}

const meet = (a: Corridor, b: Corridor) => a.start < b.end && b.start < a.end && a.from < b.to && b.from < a.to

/** Picks the heaviest of corridors that meet, unless its width alone makes it a gutter. */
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
  // clauses have the space behind their numbers in common
  const corridors = findCorridors(bands, em, textStart).filter(
    (corridor) => corridor.height >= (isKnown(corridor) ? MIN_KNOWN_HEIGHT : MIN_HEIGHT) * em,
  )
  return chooseNarrow(corridors, bands, em, ({ from, to, height }) =>
    to - from > MIN_WIDE * em ? height + TITLE_HEIGHT * em : height,
  )
}

/** The gutters between the columns of a table that are as narrow. They run through most of its rows. */
export function findNarrowColumnGaps(bands: readonly Group[], em: number): Box[] {
  const corridors = findCorridors(bands, em, () => 0).filter(
    ({ start, end, height }) => height >= MIN_KNOWN_HEIGHT * em && end - start >= MIN_SHARE * bands.length,
  )
  return chooseNarrow(corridors, bands, em, ({ height }) => height)
}
