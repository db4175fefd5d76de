import { range, uniqBy } from 'lodash-es'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { Side } from '@/session/protocol/DiffRecord'
import type { Passage } from '../documents/Passage'
import { countsOn } from '../documents/pdf/pageNumbers'
import { type ReadDocument, RUNNING_ZONES, type RunningZone } from '../documents/ReadDocument'
import { type ChangedPair, comparePassages, type PlacedChange } from './comparePassages'
import { contentOf, PageTexts, placeOf } from './PageTexts'
import { type PagePair, pairPages } from './pairPages'

/** A difference of the headers or the footers, with a change for each page on which it comes back. */
export interface RunningDifference {
  zone: RunningZone
  changes: PlacedChange[]
}

const SIDES = ['left', 'right'] as const
const otherOf = (side: Side): Side => (side === 'left' ? 'right' : 'left')

const changesOf = (left: Passage[], right: Passage[], config: CompareConfig) =>
  comparePassages(left, right, config).flatMap(({ changes }) => changes)

/** Whether a change comes back on a later page: with the same texts, but for numbers that rise with the pages. */
function comesBack(last: PlacedChange, next: PlacedChange): boolean {
  const isSameText = (text: Passage, other: Passage | undefined) =>
    other !== undefined && (contentOf(text) === contentOf(other) || countsOn(placeOf(text), placeOf(other)))
  const isSameSide = (side: Side) =>
    last.pair[side].length === next.pair[side].length &&
    last.pair[side].every((text, index) => isSameText(text, next.pair[side][index]))
  return last.type === next.type && last.subType === next.subType && SIDES.every(isSameSide)
}

/**
 * Compares what two PDFs repeat on their pages. Pages that hold the same text must have the same running texts; where
 * pages break elsewhere, these may begin or end a page earlier or later.
 */
class PageComparison {
  readonly #pairs: PagePair[]
  readonly #texts: Record<Side, PageTexts>

  constructor(
    private readonly documents: Record<Side, ReadDocument>,
    body: readonly ChangedPair[],
  ) {
    const { left, right } = documents
    this.#pairs = pairPages(body, { left: left.pages.length, right: right.pages.length })
    this.#texts = { left: new PageTexts(left), right: new PageTexts(right) }
  }

  differences(zone: RunningZone, config: CompareConfig): RunningDifference[] {
    const differences: RunningDifference[] = []
    /** What may come back on the next pages, until they have the text in both documents. */
    let open: RunningDifference[] = []
    for (const pair of this.#pairs) {
      open = open.filter(({ changes }) => !this.#agreesOn(changes[0], pair))
      const [left, right] = SIDES.map((side) =>
        this.#texts[side].runningOn(pair[side], zone).filter((text) => this.#isLost(text, side, pair)),
      )
      for (const change of changesOf(left, right, config)) {
        const earlier = open.find(({ changes }) => comesBack(changes[changes.length - 1], change))
        earlier?.changes.push(change)
        if (!earlier) open.push({ zone, changes: [change] })
        if (!earlier) differences.push(open[open.length - 1])
      }
    }
    return differences
  }

  #agreesOn({ pair: { left, right } }: PlacedChange, pair: PagePair): boolean {
    const isOn = (side: Side, text: Passage) => this.#texts[side].pagesWith(text).some((page) => page === pair[side])
    return [...left, ...right].some((text) => isOn('left', text) && isOn('right', text))
  }

  /** Whether a text on a page of the pair is missing on the other one. */
  #isLost(text: Passage, side: Side, pair: PagePair): boolean {
    const [page, other, otherSide] = [pair[side], pair[otherOf(side)], otherOf(side)]
    const [own, others] = [this.#texts[side].pagesWith(text), this.#texts[otherSide].pagesWith(text)]
    // on a new page only what is new everywhere
    if (page === undefined || other === undefined)
      return others.length === 0 && own.every((each) => this.#counterpartsOf(side, each).length === 0)
    if (others.includes(other)) return false
    const keepsSide = new Set([...own, ...others].map((each) => each % 2)).size === 1
    const there = this.#reach(side, page, keepsSide)
    const here = this.#reach(otherSide, other, keepsSide)
    const named = there.length > 1 ? this.#texts[otherSide].pagesNaming(text) : []
    return (
      !there.some((each) => others.includes(each) || named.includes(each)) || here.every((each) => own.includes(each))
    )
  }

  #counterpartsOf(side: Side, page: number): number[] {
    return this.#pairs.flatMap((pair) => (pair[side] === page ? (pair[otherOf(side)] ?? []) : []))
  }

  /** The pages of the other document on which the running texts of this one may stand. */
  #reach(side: Side, page: number, keepsSide: boolean): number[] {
    const pages = this.#counterpartsOf(side, page)
    const [first] = pages
    const isSamePage = pages.length === 1 && this.#counterpartsOf(otherOf(side), first).length === 1
    // a new cover moves the text on, but not what stands on first, left-hand or right-hand pages
    const isMoved = (page === 0) !== (first === 0) || (keepsSide && (page - first) % 2 !== 0)
    if (isSamePage && !isMoved) return pages
    const last = this.documents[otherOf(side)].pages.length - 1
    return range(Math.max(0, Math.min(...pages) - 1), Math.min(last, Math.max(...pages) + 1) + 1)
  }
}

/** The differences of the headers and the footers. `body` is the comparison of the text that they stand beside. */
export function compareRunningTexts(
  documents: Record<Side, ReadDocument>,
  body: readonly ChangedPair[],
  config: CompareConfig,
): RunningDifference[] {
  const { left, right } = documents
  if (left.pages.length > 0 && right.pages.length > 0) {
    const comparison = new PageComparison(documents, body)
    return RUNNING_ZONES.flatMap((zone) => comparison.differences(zone, config))
  }
  // a Word document has no pages, and gives each of its headers once
  return RUNNING_ZONES.flatMap((zone) =>
    changesOf(uniqBy(left[zone], contentOf), uniqBy(right[zone], contentOf), config).map((change) => ({
      zone,
      changes: [change],
    })),
  )
}
