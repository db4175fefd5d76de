import { boxAround, toReadingFrame, widthOf } from './boxes'
import { toLine } from './buildLines'
import type { Box, LayoutChar } from './PageLayout'
import {
  cutIntoLanes,
  freeSpace,
  type Group,
  type Gutter,
  guttersOf,
  isGutter,
  itemsOf,
  MAX_GAP_BETWEEN_RUNS,
  type Placed,
  place,
  type Spacing,
  splitBefore,
} from './whiteSpace'

/** In em. White space this high across all columns sets off a header, a footer or a title. */
const SECTION_GAP = 2
/** With so many bands on either side of such a space, the columns just happen to pause together. */
const MIN_SECTION_BANDS = 3
/** In em. The lines of a text overlap less, however tightly it is set. */
const MIN_OVERLAP = 0.25

/** In em: between the texts of two cells side by side. */
const LEAST_ROOM = 0.1

/** Bands in a row that gutters run through; `end` is excluded. */
export interface ColumnSet {
  start: number
  end: number
  /** These bands, with their lines cut at the gutters. */
  bands: Group[]
  spacing: Spacing
}

/** Neighbouring cells that stand close were read as one line. This parts it again at those gutters that pass. */
function splitAtGutters(band: Group, { narrow }: Spacing, passes: (space: Box) => boolean): Group {
  const isCut = ({ text, box, direction, fontSize }: LayoutChar) => {
    if (text !== ' ') return false
    const space = toReadingFrame(box, direction)
    const isWide = widthOf(space) > MAX_GAP_BETWEEN_RUNS * fontSize
    return (isWide || isPartOf(narrow, space)) && passes(space)
  }
  const items = band.items.flatMap((item) =>
    item.line.chars.some(isCut) && !item.table
      ? splitBefore(item.line.chars, isCut).map((chars, index) => place(toLine(index ? chars.slice(1) : chars)))
      : [item],
  )
  return { ...band, items }
}

const splitAtAllGutters = (band: Group, spacing: Spacing) => splitAtGutters(band, spacing, () => true)

/** Whether one of these narrow gutters runs through a space. */
const isPartOf = (narrow: readonly Box[], space: Box) =>
  narrow.some(([x1, y1, x2, y2]) => space[0] <= x1 && space[2] >= x2 && space[1] < y2 && space[3] > y1)

/** In em: a cell keeps to its column by its left edge, its right edge or its middle. */
const MAX_SHIFT = 0.5

/**
 * Whether the next two bands have a column that begins elsewhere than in those so far, in a gutter: signatures below a
 * price list. A heading alone may stand elsewhere than what follows below it.
 */
function startsAnew(next: readonly Group[], sofar: readonly Group[], gutters: readonly Gutter[], em: number): boolean {
  const [, , right] = boxAround(sofar)
  const isNear = (a: number, b: number) => Math.abs(a - b) < MAX_SHIFT * em
  const isMoved = ({ box: [from, , to] }: Placed) =>
    gutters.some(([start, end], index) => {
      const columnEnd = gutters[index + 1]?.[0] ?? right
      const isInGutter = from > start && from < end && to > end
      if (!isInGutter || isNear(from, end) || isNear(to, columnEnd) || isNear(from + to, end + columnEnd)) return false
      return itemsOf(sofar).filter(({ box }) => box[0] < columnEnd && box[2] > end).length > 1
    })
  const [first, second] = next
  if (first.items.length > gutters.length) return false
  const moved = first.items.filter(isMoved)
  return moved.some(({ box }) => second?.items.some((item) => isNear(item.box[0], box[0])))
}

const liesIn = ([from, to]: Gutter, space: Box) => from < space[2] && to > space[0]

/**
 * The bands around `index`, from `earliest` on, that one of its gutters runs through. Columns may begin above the first
 * gap between them; a table begins there, and ends where a line runs across its columns.
 */
export function findColumnSet(
  bands: readonly Group[],
  index: number,
  spacing: Spacing,
  { earliest, isTable }: { earliest: number; isTable: boolean },
): ColumnSet | undefined {
  const { em } = spacing
  const isCrossed = spacing.narrow.some((gutter) => gutter[1] < bands[index].box[3] && gutter[3] > bands[index].box[1])
  const { items } = isCrossed ? splitAtAllGutters(bands[index], spacing) : bands[index]
  if (items.length < 2 || cutIntoLanes(items, spacing).length < 2) return undefined
  let gutters = guttersOf(cutIntoLanes(splitAtAllGutters(bands[index], spacing).items, spacing))
  // a full cell leaves hardly any room before the next one
  const remains = (gutter: Gutter) => (isTable ? gutter[1] - gutter[0] > LEAST_ROOM * em : isGutter(spacing, gutter))
  const gapAbove = (band: number) => bands[band].box[1] - bands[band - 1].box[3]
  const isSetOff = (band: number) => gapAbove(band) > SECTION_GAP * em
  const takesIn = (added: readonly Group[]) => {
    const pieces = added.map((band) => splitAtAllGutters(band, spacing))
    const narrowed = pieces.reduce(freeSpace, gutters).filter(remains)
    const runsAcross = pieces[0].items.length === 1 && narrowed.length < gutters.length
    if (narrowed.length === 0 || (isTable && runsAcross)) return false
    gutters = narrowed
    return true
  }
  let [start, end] = [index, index + 1]
  while (end < bands.length) {
    const count = isSetOff(end) ? MIN_SECTION_BANDS : 1
    if (isTable && startsAnew(bands.slice(end, end + 2), bands.slice(start, end), gutters, em)) break
    if (end - start < count || end + count > bands.length || !takesIn(bands.slice(end, end + count))) break
    end += count
  }
  // a cell with more lines than those beside it may begin half a line above them
  const goesOnAbove = (band: number) => (isTable ? gapAbove(band) < -MIN_OVERLAP * em : !isSetOff(band))
  while (start > earliest && goesOnAbove(start) && takesIn([bands[start - 1]])) start--

  const within = bands.slice(start, end)
  if (isTable) return { start, end, bands: within, spacing }
  const isInGutter = (space: Box) => gutters.some((gutter) => liesIn(gutter, space)) || isPartOf(spacing.narrow, space)
  return { start, end, bands: within.map((band) => splitAtGutters(band, spacing, isInGutter)), spacing }
}
