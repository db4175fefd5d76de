import { centerY, toReadingFrame } from '@platform/pdf-engine/layout/boxes'
import type { Direction, LayoutLine, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { groupBy, partition, sortBy, uniq } from 'lodash-es'
import type { RunningZone } from '../ReadDocument'
import type { PlacedLine } from '../Token'
import type { TurnedPage } from '../turnPages'
import { DEEPEST, type EdgeBand, findEdgeBands } from './findEdgeBands'
import { countsOn, nameOwnPages, shapeOf, withoutPageNumbers } from './pageNumbers'
import { bodySizeOf, TITLE_SIZE } from './textSizes'
import { titleWording } from './titleWording'
import { plainLineText } from './tokenizeLines'

/** In points: how far a running text may wander from page to page. */
export const SAME_PLACE = 4
/** A running text stands on at least this share of the pages that have text in its place. */
const OWN_PLACE = 0.6
/** A further line of a header comes back on this share of the pages, but for the first one. */
const ALL_PAGES = 0.9
const LEAST_PAGES = 3
/** So much wider than the gap behind a line the one before it may be. */
const AS_NEAR = 1.25

/** From the page's edge to the line's foot, in points, as the line is read. */
export function depthOf({ box, direction }: LayoutLine, zone: RunningZone, { width, height }: PageLayout): number {
  const [, top, , bottom] = toReadingFrame([0, 0, width, height], direction)
  const foot = toReadingFrame(box, direction)[3]
  return zone === 'page_header' ? foot - top : bottom - foot
}

/** The directions in which the text of a page runs, but for what is slanted. */
export const directionsOf = ({ blocks }: PageLayout): Direction[] =>
  uniq([0, ...blocks.flatMap(({ lines }) => lines.filter((line) => !line.isSlanted).map((line) => line.direction))])

/** For a reader of the page's text, or of the page as it is shown. */
const isUpright = ({ direction }: LayoutLine, { turns, rotation }: TurnedPage) =>
  direction === 0 || direction === ((turns - rotation / 90) & 3)

const countPages = (lines: readonly PlacedLine[]) => new Set(lines.map(({ page }) => page)).size
const textOf = ({ line }: PlacedLine) => plainLineText(line)

/** Whether most of a page's text stands at its top. Where a list ends there, its last rows would pass for a header. */
function isRest({ blocks, height }: PageLayout): boolean {
  const lines = sortBy(
    blocks.flatMap((block) => block.lines),
    'box.1',
  )
  return lines.length > 0 && lines[lines.length >> 1].box[3] < DEEPEST * height
}

/** Which lines of the pages may be titles with one of these wordings: they begin a text, and fill their row by themselves. */
function findTitles(pages: readonly PageLayout[], wordings: ReadonlySet<string>): Map<string, LayoutLine[]> {
  const titles = new Map<string, LayoutLine[]>()
  for (const { blocks } of pages) {
    const lines = blocks.flatMap((block) => block.lines)
    for (const {
      lines: [first],
    } of blocks) {
      const row = lines.filter(({ box }) => box[1] < centerY(first.box) && box[3] > centerY(first.box))
      const wording = titleWording(row)
      if (wordings.has(wording)) titles.set(wording, [...(titles.get(wording) ?? []), first])
    }
  }
  return titles
}

/** Where a line stands at the edge of its page: in which band, and which ones are further out. */
interface EdgePlace {
  own: EdgeBand
  before: EdgeBand[]
}

const placesIn = (bands: readonly EdgeBand[]) =>
  bands.flatMap((own, index) =>
    own.lines.map((line): [LayoutLine, EdgePlace] => [line, { own, before: bands.slice(0, index) }]),
  )

/**
 * Whether a line follows the others of its page's header. It stands as near to these as to the text, where every page may
 * begin with the same clause or with the head of a table. A number alone may stand anywhere, and so may a first line that is
 * as small against the text as a title is large: a tall header pushes the text down until both touch.
 */
function goesOn(
  line: LayoutLine,
  { own, before }: EdgePlace,
  header: ReadonlySet<LayoutLine>,
  bodySize: number,
): boolean {
  if (own.isRow || !before.every(({ lines }) => lines.every((each) => header.has(each)))) return false
  const last = before.at(-1)
  if (!last) return line.fontSize * TITLE_SIZE <= bodySize
  return last.gap <= AS_NEAR * own.gap || !/\p{L}/u.test(plainLineText(line))
}

/**
 * Headers or footers: what stands at one distance from the edge of the pages, set off from their text. Most of it comes
 * back on other pages, or names a title of the text; then the single line in that place is a header too. Its further lines
 * may stand as close to the text as that is set: these come back on every page. `originals` tells which pages are copies of
 * others.
 */
export function findHeaders(pages: readonly TurnedPage[], zone: RunningZone, originals: readonly number[]) {
  const edgesOf = pages.map((layout, page) =>
    directionsOf(layout).map((direction) => ({ page, bands: findEdgeBands(layout, zone, direction) })),
  )
  const edges = edgesOf.flat()
  const [upright, sideways] = partition(
    edges.flatMap(({ page, bands }) =>
      bands.flatMap(({ lines }) => lines).map((line) => ({ page, line, depth: depthOf(line, zone, pages[page]) })),
    ),
    ({ page, line }) => isUpright(line, pages[page]),
  )
  // beside a table that was turned with its page, they run sideways; a note up the margin is none
  const known = groupBy(upright, shapeOf)
  const turned = sideways.filter((own) =>
    known[shapeOf(own)]?.some(({ depth }) => Math.abs(depth - own.depth) <= SAME_PLACE),
  )
  const candidates = [...upright, ...turned]
  const titles = findTitles(pages, new Set(candidates.map(({ line }) => titleWording([line]))))

  const places = splitBefore(sortBy(candidates, 'depth'), ({ depth }, [first]) => depth - first.depth > SAME_PLACE)
  const running = places.flatMap((place) => {
    const lines = sortBy(place, 'page')
    const alike = groupBy(lines, shapeOf)
    const comesBack = (own: PlacedLine) =>
      alike[shapeOf(own)].some(
        // a copy repeats everything; only its page's number is another
        (other) =>
          countsOn(own, other) && (originals[own.page] !== originals[other.page] || textOf(own) !== textOf(other)),
      )
    const own = new Set(lines.map(({ line }) => line))
    const recurring = lines.filter(
      (placed) => titles.get(titleWording([placed.line]))?.some((title) => !own.has(title)) || comesBack(placed),
    )
    // where the body stands on other pages, two lines are alike by chance
    const [{ depth, line }] = place
    const inItsPlace = candidates.filter((other) => Math.abs(other.depth - depth) < line.fontSize)
    const count = countPages(recurring)
    const isRunning = count > 1 && count >= pages.length / 3 && count >= countPages(inItsPlace) * OWN_PLACE
    // some entries of a list come back too, but not whole rows
    return isRunning && recurring.length >= lines.length / 2 ? [{ lines, alike, recurring }] : []
  })

  const inPlace = new Set(running.flatMap(({ lines }) => lines.map(({ line }) => line)))
  // what recurs must also end before the body begins, on at least half of the pages that can tell
  const setOff = new Set(
    edges.flatMap(({ bands }) => {
      const last = bands.findLastIndex(({ isLast, lines }) => isLast && lines.some((line) => inPlace.has(line)))
      return bands.slice(0, last + 1).flatMap(({ lines }) => lines)
    }),
  )
  const placeOf = new Map(edges.flatMap(({ bands }) => placesIn(bands)))
  const bodySize = bodySizeOf(pages)
  const pagesThatTell = pages.slice(-1).some(isRest) ? pages.length - 1 : pages.length
  const header = new Set<LayoutLine>()
  function furtherLinesAmong(alike: readonly PlacedLine[]): readonly PlacedLine[] {
    const behind = alike.filter(({ line }) => {
      const place = placeOf.get(line)
      return place && goesOn(line, place, header, bodySize)
    })
    return countPages(behind) >= Math.max(ALL_PAGES * (pages.length - 1), LEAST_PAGES) ? behind : []
  }

  const endsPage = ({ line }: PlacedLine) => {
    const place = placeOf.get(line)
    return zone === 'page_footer' && place?.before.length === 0 && place.own.lines.length === 1
  }

  const parts = running.map(({ recurring }) => new Set(recurring.map(({ page }) => page)))

  // from the edge of the pages on
  return running.flatMap(({ alike, recurring }, index) => {
    const recurs = new Set(recurring.map(({ line }) => line))
    /** Where another part of the document has its page numbers further out, its text may end at the height of these. */
    const isOfOtherPart = (page: number) =>
      parts.slice(0, index).some((part) => part.has(page) && !recurring.some((own) => part.has(own.page)))
    const telling = recurring.filter(({ page }) => page < pagesThatTell)
    const isSetOff =
      telling.filter(({ line }) => setOff.has(line)).length >= telling.length / 2 ||
      // the text may reach down to these
      (recurring.every(endsPage) && nameOwnPages(recurring, pages.length))
    /** A header may name the chapter beside what recurs. Where little text follows, nothing else sets that off. */
    function isBeside(line: LayoutLine) {
      const band = placeOf.get(line)?.own
      return band && !band.isRow && band.lines.some((other) => recurs.has(other))
    }
    const groups = isSetOff ? Object.values(alike) : Object.values(alike).map(furtherLinesAmong)
    const found = groups
      .filter(({ length }) => length > 0)
      .flatMap((lines) => withoutPageNumbers(lines, pages.length))
      .filter(({ line }) => !isSetOff || recurs.has(line) || setOff.has(line) || isBeside(line))
      .filter(({ line, page }) => recurs.has(line) || !isOfOtherPart(page))
    for (const { line } of found) header.add(line)
    return found
  })
}
