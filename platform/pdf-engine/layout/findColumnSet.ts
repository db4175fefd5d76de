import { sortBy } from 'lodash-es'
import { boxAround, toReadingFrame, widthOf } from './boxes'
import { toLine } from './buildLines'
import { MAX_GAP_IN_CELL, ROW_GAP_EXCESS } from './findSpacedRows'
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

/** In em. */
const MAX_SHIFT = 0.5

/** Whether a cell keeps to a column, or to another cell: by its left edge, its right edge or its middle. */
const keepsTo = ([start, end]: Gutter, [from, to]: Gutter, em: number) =>
  [from - start, to - end, from + to - start - end].some((shift) => Math.abs(shift) < MAX_SHIFT * em)

/**
 * Whether the next two bands have a column that begins elsewhere than in those so far, in a gutter: signatures below a
 * price list. A heading alone may stand elsewhere than what follows below it.
 */
function startsAnew(next: readonly Group[], sofar: readonly Group[], gutters: readonly Gutter[], em: number): boolean {
  const [, , right] = boxAround(sofar)
  const isMoved = ({ box: [from, , to] }: Placed) =>
    gutters.some(([start, end], index) => {
      const columnEnd = gutters[index + 1]?.[0] ?? right
      const isInGutter = from > start && from < end && to > end
      if (!isInGutter || keepsTo([end, columnEnd], [from, to], em)) return false
      return itemsOf(sofar).filter(({ box }) => box[0] < columnEnd && box[2] > end).length > 1
    })
  const [first, second] = next
  if (first.items.length > gutters.length) return false
  const moved = first.items.filter(isMoved)
  return moved.some(({ box }) => second?.items.some((item) => Math.abs(item.box[0] - box[0]) < MAX_SHIFT * em))
}

/** A group's heading may stand above that of its first part. */
const MOST_HEADINGS = 2

/**
 * Whether the first of some bands is a text below a table, such as the heading of another one: it stands alone at the
 * margin, further off than the rows from each other. Below the heading of a group, the columns go on.
 */
function isBelowTable([text, ...next]: readonly Group[], table: readonly Group[], em: number): boolean {
  if (text.items.length > 1 || text.box[0] > boxAround(table)[0] + MAX_SHIFT * em) return false
  const gaps = [...table.slice(1), text].map(({ box }, index) => box[1] - table[index].box[3])
  const widest = Math.max(...gaps.slice(0, -1)) + ROW_GAP_EXCESS * em
  if (gaps[gaps.length - 1] < Math.max(widest, MAX_GAP_IN_CELL * em)) return false
  const row = next.find(({ items }) => items.length > 1)
  // the first column begins at the margin in any table
  const [, ...cells] = sortBy(row?.items, 'box.0')
  const goesOn = ({ box }: Placed) =>
    itemsOf(table).some((item) => keepsTo([item.box[0], item.box[2]], [box[0], box[2]], em))
  return cells.filter(goesOn).length <= cells.length / 2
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
  // the words of a line above the table may stand in its columns by chance
  const next = bands.at(index + 1)
  const isOneLine = isTable && bands[index].items.length === 1
  if (isOneLine && next && splitAtAllGutters(next, spacing).items.length < 2) return undefined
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
    if (isTable && isBelowTable(bands.slice(end, end + MOST_HEADINGS + 1), bands.slice(start, end), em)) break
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
