import { partition, range, sortBy } from 'lodash-es'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { Side } from '@/session/protocol/DiffRecord'
import type { Passage } from '../../documents/Passage'
import { countsOn } from '../../documents/pdf/pageNumbers'
import { type ReadDocument, RUNNING_ZONES, type RunningZone } from '../../documents/ReadDocument'
import { type ChangedPair, comparePassages, type PlacedChange } from '../comparePassages'
import { comparePrint } from './comparePrint'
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

/** Whether these are the same on a later page, but for numbers that rise with the pages. */
const areSameTexts = (texts: Passage[], others: Passage[]) =>
  texts.length === others.length &&
  texts.every(
    (text, index) => contentOf(text) === contentOf(others[index]) || countsOn(placeOf(text), placeOf(others[index])),
  )

/** A change with the index of the pair of pages that shows it. */
interface Finding {
  change: PlacedChange
  at: number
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
    const findings = this.#pairs.flatMap((pair, at) => {
      const [left, right] = SIDES.map((side) =>
        this.#texts[side].runningOn(pair[side], zone).filter((text) => this.#isLost(text, side, pair)),
      )
      return changesOf(left, right, config).map((change): Finding => ({ change, at }))
    })
    const [replaced, alone] = partition(findings, ({ change: { pair } }) => pair.left.length * pair.right.length > 0)
    const differences: Finding[][] = []
    for (const finding of [...replaced, ...alone]) {
      const earlier = differences.find((own) => this.#comesBack(own, finding))
      if (earlier) earlier.push(finding)
      else differences.push([finding])
    }
    return sortBy(differences, ([{ at }]) => at).map((own) => ({ zone, changes: own.map(({ change }) => change) }))
  }

  /** Whether a finding belongs to the difference that others show. */
  #comesBack(findings: Finding[], { change, at }: Finding): boolean {
    const last = findings[findings.length - 1]
    const isSameOn = (side: Side, { pair }: PlacedChange) => areSameTexts(pair[side], change.pair[side])
    if (SIDES.every((side) => isSameOn(side, last.change)) && last.change.type === change.type)
      return !this.#pairs.slice(last.at + 1, at).some((pair) => this.#agreesOn(change, pair))
    // where pages break elsewhere, what replaces a text may stand on the page before or behind
    const [side] = SIDES.filter((each) => change.pair[each].length > 0)
    const isAlone = change.pair[otherOf(side)].length === 0
    return isAlone && !this.#isSamePage(this.#pairs[at]) && findings.some((other) => isSameOn(side, other.change))
  }

  /** Whether a page of the pair and the other one have a text of this change in common. */
  #agreesOn({ pair: { left, right } }: PlacedChange, pair: PagePair): boolean {
    return [...left, ...right].some((text) => SIDES.every((side) => this.#texts[side].isOn(text, pair[side])))
  }

  /** Whether a text on a page of the pair is missing on the other one. */
  #isLost(text: Passage, side: Side, pair: PagePair): boolean {
    const [page, other, otherSide] = [pair[side], pair[otherOf(side)], otherOf(side)]
    if (this.#texts[otherSide].isOn(text, other)) return false
    const [own, others] = [this.#texts[side].pagesWith(text), this.#texts[otherSide].pagesWith(text)]
    // on a new page only what is new everywhere
    if (page === undefined || other === undefined)
      return others.length === 0 && own.every((each) => this.#counterpartsOf(side, each).length === 0)
    const keepsSide = new Set([...own, ...others].map((each) => each % 2)).size === 1
    const there = this.#reach(side, page, keepsSide)
    const here = this.#reach(otherSide, other, keepsSide)
    const named = there.length > 1 ? this.#texts[otherSide].pagesNaming(text) : []
    return (
      !there.some((each) => others.includes(each) || named.includes(each)) || here.every((each) => own.includes(each))
    )
  }

  #counterpartsOf(side: Side, page: number | undefined): number[] {
    return this.#pairs.flatMap((pair) => (pair[side] === page ? (pair[otherOf(side)] ?? []) : []))
  }

  /** Whether the two pages begin and end with the same text. */
  #isSamePage(pair: PagePair): boolean {
    return SIDES.every((side) => this.#counterpartsOf(side, pair[side]).length === 1)
  }

  /**
   * The pages of the other document on which a running text of this one may stand. `keepsSide`: it is found on left-hand
   * pages only, or on right-hand ones.
   */
  #reach(side: Side, page: number, keepsSide: boolean): number[] {
    const pages = this.#counterpartsOf(side, page)
    const [first] = pages
    // a new cover moves the text on, but not what stands on first, left-hand or right-hand pages
    const isMoved = (page === 0) !== (first === 0) || (keepsSide && (page - first) % 2 !== 0)
    if (this.#isSamePage({ [side]: page, [otherOf(side)]: first }) && !isMoved) return pages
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
  const [inLeft, inRight] = [left, right].map(({ pages }) => pages.length > 0)
  if (inLeft && inRight) {
    const comparison = new PageComparison(documents, body)
    return RUNNING_ZONES.flatMap((zone) => comparison.differences(zone, config))
  }
  if (inLeft || inRight) return comparePrint(documents, inLeft ? 'left' : 'right', body, config)
  return RUNNING_ZONES.flatMap((zone) =>
    changesOf(left[zone], right[zone], config).map((change) => ({ zone, changes: [change] })),
  )
}
