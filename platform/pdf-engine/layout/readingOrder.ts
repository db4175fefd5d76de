import { widthOf } from './boxes'
import { findRuledRows, findSpacedRows } from './findTableRows'
import type { Box } from './PageLayout'
import {
  cutIntoBands,
  cutIntoStrips,
  type Group,
  guttersOf,
  itemsOf,
  narrowGutters,
  type Placed,
  sortByRows,
  usualSize,
} from './whiteSpace'

/** In em. White space this high across all columns sets off a header, a footer or a title. */
const SECTION_GAP = 2
/** Unless at least this many bands stand on either side of it: then the columns just happen to pause together. */
const MIN_SECTION_BANDS = 3
/** In em. Narrower strips are the columns of a table, or the numbers of a list. */
const MIN_COLUMN_WIDTH = 12
/** Running text shows in lines that fill this share of their column. */
const FULL_LINE = 0.85
const MIN_FULL_LINES = 3

/**
 * Cuts lines, again and again, along the white space between them, into flows: lines that are read from top to bottom.
 * Columns of running text are read one after the other, tables row by row. Everything is in the reading frame.
 */
export function readingOrder(items: readonly Placed[], rules: readonly Box[]): Placed[][] {
  if (items.length < 2) return [[...items]]
  const em = usualSize(items)
  const bands = cutIntoBands(items)
  const flows: Placed[][] = []
  let flowStart = 0
  const endFlow = (end: number) => {
    if (end > flowStart) flows.push(sortByRows(itemsOf(bands.slice(flowStart, end))))
  }

  for (let index = 0; index < bands.length; index++) {
    const stretch = findStretch(bands, index, flowStart, em)
    if (!stretch) continue
    const { start, parts } = divide(bands, index, stretch, rules, em)
    endFlow(start)
    for (const part of parts) flows.push(...readingOrder(part.items, rules))
    flowStart = stretch.end
    index = stretch.end - 1
  }
  endFlow(bands.length)
  return flows
}

interface Stretch {
  start: number
  end: number
}

/** The bands around `index`, from `earliest` on, that one of its gutters runs through. */
function findStretch(bands: readonly Group[], index: number, earliest: number, em: number): Stretch | undefined {
  let gutters = guttersOf(cutIntoStrips(bands[index].items, em))
  if (!gutters.length) return undefined
  const isSetOff = (band: number) => bands[band].box[1] - bands[band - 1].box[3] > SECTION_GAP * em
  const takesIn = (added: readonly Group[]) => {
    const narrowed = added.reduce((remaining, band) => narrowGutters(remaining, band, em), gutters)
    if (narrowed.length) gutters = narrowed
    return narrowed.length > 0
  }
  let [start, end] = [index, index + 1]
  while (end < bands.length) {
    const count = isSetOff(end) ? MIN_SECTION_BANDS : 1
    if (end - start < count || end + count > bands.length || !takesIn(bands.slice(end, end + count))) break
    end += count
  }
  while (start > earliest && !isSetOff(start) && takesIn([bands[start - 1]])) start--
  return { start, end }
}

/** The columns or cells of a stretch in reading order, and the band at which they begin. */
function divide(bands: readonly Group[], index: number, { start, end }: Stretch, rules: readonly Box[], em: number) {
  const cellsOf = (rows: Group[][]) => rows.flatMap((row) => cutIntoStrips(itemsOf(row), em))
  const stretch = bands.slice(start, end)
  const strips = cutIntoStrips(itemsOf(stretch), em)
  const ruledRows = findRuledRows(stretch, strips, rules)
  if (ruledRows) return { start, parts: cellsOf(ruledRows) }
  if (isRunningText(strips, em)) return { start, parts: strips }

  // The short lines above a table without lines are the end of the text before it.
  const table = bands.slice(index, end)
  return { start: index, parts: cellsOf(findSpacedRows(table, cutIntoStrips(itemsOf(table), em), em)) }
}

function isRunningText(strips: readonly Group[], em: number): boolean {
  const hasFullLines = ({ items, box }: Group) => {
    const full = items.filter((item) => widthOf(item.box) >= FULL_LINE * widthOf(box)).length
    return full >= MIN_FULL_LINES && full >= items.length / 3
  }
  return strips.every(({ box }) => widthOf(box) >= MIN_COLUMN_WIDTH * em) && strips.some(hasFullLines)
}
