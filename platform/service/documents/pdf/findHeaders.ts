import type { LayoutLine, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { countBy, groupBy, sortBy } from 'lodash-es'
import type { RunningZone } from '../ReadDocument'
import type { PlacedLine } from '../Token'
import { findEdgeBands } from './findEdgeBands'
import { countsOn, shapeOf, withoutPageNumbers } from './pageNumbers'
import { lineText } from './tokenizeLines'

/** In points: how far a running text may wander from page to page. */
export const SAME_PLACE = 4
/** Of the pages that have text in its place, a running text stands on at least this share. */
const OWN_PLACE = 0.6

/** From the page's edge to the line's foot, in points. */
export const depthOf = ({ box }: LayoutLine, zone: RunningZone, pageHeight: number) =>
  zone === 'page_header' ? box[3] : pageHeight - box[3]

const countPages = (lines: readonly PlacedLine[]) => new Set(lines.map(({ page }) => page)).size
const textOf = ({ line }: PlacedLine) => lineText(line)

/**
 * Headers or footers: what stands at one distance from the edge of the pages, set off from their text. Most of it comes
 * back on other pages, or names a title of the text; then the single line in that place is a header too. `originals`
 * tells which pages are copies of others.
 */
export function findHeaders(pages: readonly PageLayout[], zone: RunningZone, originals: readonly number[]) {
  const edges = pages.map((layout) => findEdgeBands(layout, zone))
  const candidates = edges.flatMap((bands, page) =>
    bands.flatMap(({ lines }) => lines).map((line) => ({ page, line, depth: depthOf(line, zone, pages[page].height) })),
  )
  const counts = countBy(pages.flatMap(({ blocks }) => blocks.flatMap(({ lines }) => lines.map(lineText))))

  const places = splitBefore(sortBy(candidates, 'depth'), ({ depth }, [first]) => depth - first.depth > SAME_PLACE)
  const running = places.flatMap((place) => {
    const [lines, countsHere] = [sortBy(place, 'page'), countBy(place, textOf)]
    const alike = groupBy(lines, shapeOf)
    const recurring = lines.filter(
      (own) =>
        // it also stands in the text, as the title of the chapter
        countsHere[textOf(own)] < counts[textOf(own)] ||
        alike[shapeOf(own)].some(
          // a copy repeats everything; only its page's number is another
          (other) =>
            countsOn(own, other) && (originals[own.page] !== originals[other.page] || textOf(own) !== textOf(other)),
        ),
    )
    // where the body stands on other pages, two lines are alike by chance
    const [{ depth, line }] = place
    const inItsPlace = candidates.filter((other) => Math.abs(other.depth - depth) < line.fontSize)
    const count = countPages(recurring)
    const isRunning = count > 1 && count >= pages.length / 3 && count >= countPages(inItsPlace) * OWN_PLACE
    return isRunning ? [{ lines, alike, recurring }] : []
  })

  const inPlace = new Set(running.flatMap(({ lines }) => lines.map(({ line }) => line)))
  // what recurs must also end before the body begins, on most of its pages
  const setOff = new Set(
    edges.flatMap((bands) => {
      const last = bands.findLastIndex(({ isLast, lines }) => isLast && lines.some((line) => inPlace.has(line)))
      return bands.slice(0, last + 1).flatMap(({ lines }) => lines)
    }),
  )
  return running.flatMap(({ alike, recurring }) => {
    const recurs = new Set(recurring.map(({ line }) => line))
    if (recurring.filter(({ line }) => setOff.has(line)).length <= recurring.length / 2) return []
    return Object.values(alike)
      .flatMap((lines) => withoutPageNumbers(lines, pages.length))
      .filter(({ line }) => recurs.has(line) || setOff.has(line))
  })
}
