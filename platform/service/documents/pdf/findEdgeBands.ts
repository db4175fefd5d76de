import { boxAround, centerY, heightOf, toReadingFrame, widthOf } from '@platform/pdf-engine/layout/boxes'
import type { Box, Direction, LayoutLine, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import {
  cutIntoBands,
  cutIntoLanes,
  type Group,
  guttersOf,
  narrowGutters,
  place,
  usualSize,
} from '@platform/pdf-engine/layout/whiteSpace'
import { sortBy } from 'lodash-es'
import type { RunningZone } from '../ReadDocument'

// Shares of the page's height.
export const DEEPEST = 0.25
const MAX_BANDS = 3
/** On a page that text fills, a line this near the edge needs no white space to set it off. */
const MARGIN = 0.09
/** Between paragraphs there is less. */
const WIDE = 0.2
/** In em. */
const SET_OFF = 1
const MAX_GAP_IN_TABLE = 2
/** So many of a page's gaps may be like the one that sets a header off: those around titles. */
const FEW = 0.05

/** Lines side by side near the top or the bottom of a page. */
export interface EdgeBand {
  lines: LayoutLine[]
  /** In points, to the band behind it. */
  gap: number
  /** It has the columns of what follows. A table's head row, repeated on each page, is part of the body. */
  isRow: boolean
  /** The body may begin behind it. */
  isLast: boolean
}

function shareBorder(band: Group, next: Group, rules: readonly Box[]): boolean {
  const bordersAt = ({ box }: Group) =>
    rules
      .filter((rule) => widthOf(rule) < heightOf(rule) && rule[1] < centerY(box) && rule[3] > centerY(box))
      .map(([x]) => x)
  const below = bordersAt(next)
  // not one outside the band, which may be a frame around the page
  return bordersAt(band).some(
    (x) => x > band.box[0] && x < band.box[2] && below.some((other) => Math.abs(x - other) < 1),
  )
}

/** Two columns of prose leave one gutter open, a table more. */
function shareColumns(band: Group, following: Group[], em: number): boolean {
  const spacing = { em, narrow: [] }
  const gutters = guttersOf(cutIntoLanes(band.items, spacing))
  return following.reduce((remaining, next) => narrowGutters(remaining, next, spacing), gutters).length > 1
}

/**
 * The bands at the top or the bottom of a page's text that could be its header or footer, the outermost first. Only text
 * of one direction counts, and top and bottom are those of its reader.
 */
export function findEdgeBands(layout: PageLayout, zone: RunningZone, direction: Direction): EdgeBand[] {
  const own = layout.blocks
    .flatMap(({ lines }) => lines)
    .filter((line) => line.direction === direction && !line.isSlanted)
  const [, top, , foot] = toReadingFrame([0, 0, layout.width, layout.height], direction)
  const [height, rules] = [foot - top, layout.rules.map((rule) => toReadingFrame(rule, direction))]
  const bands = cutIntoBands(own.map(place))
  const isFilled = bands.length > 0 && foot - boxAround(bands)[3] < WIDE * height
  if (zone === 'page_footer') bands.reverse()
  const depthOf = ({ box }: Group) => (zone === 'page_header' ? box[3] - top : foot - box[1]) / height
  /** Behind each band but the last. */
  const gaps = bands
    .slice(1)
    .map(({ box }, index) => Math.max(box[1] - bands[index].box[3], bands[index].box[1] - box[3]))
  const isFull = isFilled && gaps.every((gap) => gap < WIDE * height)

  function isRow(band: Group, index: number): boolean {
    const following = bands.slice(index + 1, index + 1 + MAX_BANDS)
    if (following.length === 0) return false
    const em = usualSize(band.items)
    return (
      shareBorder(band, following[0], rules) ||
      (gaps[index] < MAX_GAP_IN_TABLE * em && shareColumns(band, following, em))
    )
  }

  function isSetOff(band: Group, index: number): boolean {
    if (index === gaps.length) return true
    const [em, gap, others] = [usualSize(band.items), gaps[index], gaps.slice(index + 1)]
    // a paragraph is set off too, but as all the others are
    const alike = others.filter((other) => other > 0.9 * gap && other < WIDE * height)
    return (isFull && depthOf(band) < MARGIN) || (gap >= SET_OFF * em && alike.length <= FEW * others.length)
  }

  return bands
    .slice(0, MAX_BANDS)
    .filter((band) => depthOf(band) <= DEEPEST)
    .map((band, index) => {
      const lines = sortBy(band.items, 'box.0').map(({ line }) => line)
      const isInTable = isRow(band, index)
      return { lines, gap: gaps[index] ?? Infinity, isRow: isInTable, isLast: !isInTable && isSetOff(band, index) }
    })
}
