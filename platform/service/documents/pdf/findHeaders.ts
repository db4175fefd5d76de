import type { LayoutLine, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { RunningZone } from '../ReadDocument'
import type { PlacedLine, Token } from '../Token'
import { findEdgeBands } from './findEdgeBands'
import { lineText, tokenizeLines } from './tokenizeLines'

/** In points: how far a running text may wander from page to page. */
export const SAME_PLACE = 4
/** Of the pages that have text in its place, a running text stands on at least this share. */
const OWN_PLACE = 0.6

/** Lines of several pages that are one running text. */
export interface RecurringLines {
  lines: PlacedLine[]
  tokens: Token[]
}

interface Candidate extends PlacedLine {
  depth: number
}

/** From the page's edge to the line's foot, in points. */
export const depthOf = ({ box }: LayoutLine, zone: RunningZone, pageHeight: number) =>
  zone === 'page_header' ? box[3] : pageHeight - box[3]

const numbersOf = ({ line }: PlacedLine) => (lineText(line).match(/\d+/g) ?? []).map(Number)

/**
 * Of lines that are alike but for their numbers, which of these count the pages. Nothing when a number does
 * something else, as a subtotal at the foot of each page would: such lines are content.
 */
function pageCounters(lines: PlacedLine[]): Set<number> | undefined {
  const numbers = lines.map(numbersOf)
  const counters = new Set<number>()
  for (const [slot, first] of numbers[0].entries()) {
    if (numbers.every((own) => own[slot] === first)) continue
    if (numbers.some((own, index) => own[slot] - first !== lines[index].page - lines[0].page)) return undefined
    counters.add(slot)
  }
  return counters
}

/** Page numbers may start anew, in an annex for instance: the stretches in which they go on. */
function stretchesOf(lines: PlacedLine[]): PlacedLine[][] {
  const stretches: PlacedLine[][] = [[]]
  for (const [index, line] of lines.entries()) {
    if (index > 0 && !pageCounters([lines[index - 1], line])) stretches.push([])
    stretches.at(-1)?.push(line)
  }
  return stretches
}

export const countPages = (places: readonly { page: number }[]) => new Set(places.map(({ page }) => page)).size

/** Without the page's number, and without the number of pages beside it ("3 of 12"). */
function withoutCounters(first: PlacedLine, counters: Set<number>, pageCount: number): Token[] {
  const numbers = numbersOf(first)
  const isCounted = (slot: number) => counters.has(slot) || (counters.size > 0 && numbers[slot] === pageCount)
  let slot = 0
  return tokenizeLines([first]).filter(({ text }) => !(text.match(/\d+/g) ?? []).map(() => slot++).some(isCounted))
}

/** Of lines at one distance from the edge, those that come back. A header may name each chapter in turn. */
function recurringOf(atOneDepth: Candidate[], all: Candidate[], pageCount: number): RecurringLines[] {
  const alike = new Map<string, PlacedLine[]>()
  for (const placed of atOneDepth.toSorted((a, b) => a.page - b.page)) {
    const key = lineText(placed.line).replace(/\d+/g, '0')
    alike.set(key, [...(alike.get(key) ?? []), placed])
  }
  const found = [...alike.values()].flatMap(stretchesOf).flatMap((lines) => {
    const counters = countPages(lines) >= 2 && pageCounters(lines)
    return counters ? [{ lines, tokens: withoutCounters(lines[0], counters, pageCount) }] : []
  })
  const pages = countPages(found.flatMap(({ lines }) => lines))
  // where the body stands on other pages, two lines are alike by chance
  const [{ depth, line }] = atOneDepth
  const inItsPlace = all.filter((other) => Math.abs(other.depth - depth) < line.fontSize)
  return pages >= pageCount / 3 && pages >= countPages(inItsPlace) * OWN_PLACE ? found : []
}

/** Headers or footers: the lines at the top or the bottom of the text that come back page after page. */
export function findHeaders(pages: readonly PageLayout[], zone: RunningZone): RecurringLines[] {
  const edges = pages.map((layout) => findEdgeBands(layout, zone))
  const candidates = edges.flatMap((bands, page) =>
    bands.flatMap(({ lines }) => lines).map((line) => ({ page, line, depth: depthOf(line, zone, pages[page].height) })),
  )
  const recurring = splitBefore(
    candidates.sort((a, b) => a.depth - b.depth),
    ({ depth }, [first]) => depth - first.depth > SAME_PLACE,
  ).flatMap((lines) => recurringOf(lines, candidates, pages.length))

  // what recurs must also end before the body begins, on most of its pages
  const recurs = new Set(recurring.flatMap(({ lines }) => lines.map(({ line }) => line)))
  const setOff = new Set(
    edges.flatMap((bands) => {
      const last = bands.findLastIndex(({ isLast, lines }) => isLast && lines.some((line) => recurs.has(line)))
      return bands.slice(0, last + 1).flatMap(({ lines }) => lines)
    }),
  )
  return recurring.filter(({ lines }) => lines.filter(({ line }) => setOff.has(line)).length > lines.length / 2)
}
