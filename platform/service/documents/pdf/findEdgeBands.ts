import { centerY, heightOf, widthOf } from '@platform/pdf-engine/layout/boxes'
import type { Box, LayoutLine, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import {
  cutIntoBands,
  cutIntoStrips,
  type Group,
  guttersOf,
  narrowGutters,
  place,
  usualSize,
} from '@platform/pdf-engine/layout/whiteSpace'
import type { RunningZone } from '../ReadDocument'

// Shares of the page's height.
/** Text this near the edge needs no white space to set it off from the body. */
const MARGIN = 0.09
const DEEPEST = 0.25
const MAX_BANDS = 3
// In em.
const SET_OFF = 1
const MAX_GAP_IN_TABLE = 2

/** Lines side by side near the top or the bottom of a page. */
export interface EdgeBand {
  lines: LayoutLine[]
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
const shareColumns = (band: Group, following: Group[], em: number) =>
  following.reduce((gutters, next) => narrowGutters(gutters, next, em), guttersOf(cutIntoStrips(band.items, em)))
    .length > 1

/** The bands at the top or the bottom of a page's text that could be its header or footer, the outermost first. */
export function findEdgeBands({ blocks, rules, height }: PageLayout, zone: RunningZone): EdgeBand[] {
  const level = blocks.flatMap(({ lines }) => lines).filter(({ direction, isSlanted }) => direction === 0 && !isSlanted)
  const bands = cutIntoBands(level.map(place))
  if (zone === 'page_footer') bands.reverse()
  const depthOf = ({ box }: Group) => (zone === 'page_header' ? box[3] : height - box[1]) / height

  function isLast(band: Group, following: Group[]): boolean {
    const [next] = following
    if (!next) return true
    const em = usualSize(band.items)
    const gap = Math.max(next.box[1] - band.box[3], band.box[1] - next.box[3]) / em
    // a table's head row, repeated on each page, is part of the body
    const isInTable = shareBorder(band, next, rules) || (gap < MAX_GAP_IN_TABLE && shareColumns(band, following, em))
    return !isInTable && (depthOf(band) < MARGIN || gap >= SET_OFF)
  }

  return bands
    .slice(0, MAX_BANDS)
    .filter((band) => depthOf(band) <= DEEPEST)
    .map((band, index) => ({
      lines: band.items.map(({ line }) => line).sort((a, b) => a.box[0] - b.box[0]),
      isLast: isLast(band, bands.slice(index + 1, index + 1 + MAX_BANDS)),
    }))
}
