import { countBy } from 'lodash-es'
import type { PageInfo } from '@/session/protocol/CompareInfo'
import type { ComparisonResult } from '../compare/ComparisonResult'
import { pageInfoOf } from '../compare/compareDocuments'
import type { ReadDocument } from '../documents/ReadDocument'
import { type CountedText, countText, type Stretch } from './CountedText'
import { findRelatedParties, type KnownCompany, type RelatedParty, readRelatedParties } from './findRelatedParties'
import { findRepeats, type Repeat, type RepeatRule } from './findRepeats'
import { type KeyElement, readKeyElements } from './readKeyElements'
import { type Review, reviewKeyElements } from './reviewKeyElements'
import { locateSeeds, turnRound } from './SeedPlaces'
import { countWords } from './stretches'
import { type RepeatPoint, toPoint } from './toPoint'
import { Vocabulary } from './Vocabulary'

/** Nobody steps through more places for one passage. */
const MAX_POINTS_OF_A_PASSAGE = 20

/** All that the pairs of a document need of it, worked out once. */
export interface PreparedDocument {
  text: CountedText
  keyElements?: KeyElement[]
  /** The companies that a baseline lists, while related parties are checked. */
  parties: RelatedParty[]
  pageInfo: PageInfo[]
}

/** What is stored for a pair. Pairs of values are left document, right document. */
export interface RepeatResult extends Omit<ComparisonResult, 'differences'> {
  differences: RepeatPoint[]
  passageCounts: [number, number]
  review: Review
  /** The first company that each document names as its bidder. */
  bidders: [string | null, string | null]
}

interface Found extends Repeat {
  /** It is the name or the short name of a related party. */
  isName?: boolean
  subType?: string
}

/** How much of a text is repeated, in percent: rounded to a hundredth, but never to 0 or to 100. */
function shareOf(repeated: readonly Stretch[], { codes }: CountedText): number {
  const words = countWords(repeated)
  if (words === 0 || words === codes.length) return words && 100
  return Math.min(Math.max(Math.round((words / codes.length) * 10_000), 1), 9999) / 100
}

function isFilled(marks: Uint8Array, stretches: readonly Stretch[]): boolean {
  for (const { from, to } of stretches) for (let at = from; at < to; at++) if (marks[at] === 0) return false
  return true
}

/**
 * What the user steps through, in the order of both documents. Of each left passage only the first few; each name that
 * a passage lists counts apart, or a party that is named on every page would hide those beside it. A clause on every
 * page of both is shown on each, but not joined with each of the other; nor is a party's name shown twice that is long
 * enough to be a repeat.
 */
function choosePoints(repeats: readonly Found[], left: CountedText, right: CountedText): Found[] {
  const shown = { left: new Uint8Array(left.codes.length), right: new Uint8Array(right.codes.length) }
  const counts = new Map<number, number>()
  const chosen = repeats.filter((repeat) => {
    const group = (repeat.isName ? repeat.left[0] : left.passages[repeat.leftPassage]).from
    const count = counts.get(group) ?? 0
    const isShown = isFilled(shown.left, repeat.left) && isFilled(shown.right, repeat.right)
    if (count === MAX_POINTS_OF_A_PASSAGE || isShown) return false
    counts.set(group, count + 1)
    for (const { from, to } of repeat.left) shown.left.fill(1, from, to)
    for (const { from, to } of repeat.right) shown.right.fill(1, from, to)
    return true
  })
  return chosen.sort(
    (a, b) => a.leftPassage - b.leftPassage || a.left[0].from - b.left[0].from || a.rightPassage - b.rightPassage,
  )
}

const bidderOf = ({ keyElements }: PreparedDocument) =>
  keyElements?.find(({ kind }) => kind === 'company-info')?.name ?? null

/** Checks the documents of one project against each other. */
export class RepeatChecker {
  readonly #vocabulary = new Vocabulary()

  constructor(private readonly whitelist: readonly string[] = []) {}

  /** Reads what a document's pairs need; with `companies`, it is a baseline that lists related parties. */
  prepare(document: ReadDocument, companies?: readonly KnownCompany[]): PreparedDocument {
    const text = countText(document, this.whitelist, this.#vocabulary)
    return {
      text,
      keyElements: readKeyElements(document, text),
      parties: companies ? readRelatedParties(document, text, companies, this.#vocabulary) : [],
      pageInfo: pageInfoOf(document),
    }
  }

  check(left: PreparedDocument, right: PreparedDocument, rule: RepeatRule, idsFrom = 0): RepeatResult {
    const named = left.parties.length > 0 ? findRelatedParties(left.parties, left.text, right.text) : undefined
    const { byName = [], byShortName = [] } = named ?? {}
    const seeds = locateSeeds(left.text, right.text)
    const { copied, names, areAll } = findRepeats(left.text, right.text, seeds, rule)
    const repeats: Found[] = [
      ...byName.map((repeat) => ({ ...repeat, isName: true })),
      ...byShortName.map((repeat) => ({ ...repeat, isName: true, subType: 'company_abbreviation' })),
      ...copied.toSorted((a, b) => b.words - a.words),
    ]
    const points = choosePoints([...repeats, ...names], left.text, right.text).map((repeat, index) =>
      toPoint(repeat, idsFrom + index + 1, left.text, right.text),
    )

    // from the left, only the first places of a much-repeated passage are found
    const fromRight = areAll ? [] : findRepeats(right.text, left.text, turnRound(seeds), rule).copied
    const shares = [
      shareOf(
        repeats.flatMap((repeat) => repeat.left),
        left.text,
      ),
      shareOf(
        [...repeats.flatMap((repeat) => repeat.right), ...fromRight.flatMap((repeat) => repeat.left)],
        right.text,
      ),
    ]
    return {
      differences: points.map(({ point }) => point),
      total_diff: points.length,
      detail_diff_count: countBy(points, ({ point }) => point.sub_diff_type ?? point.type),
      syllabus: [[], []],
      contexts: Object.fromEntries(points.map(({ point, context }) => [point.id, context])),
      pageInfo: [left.pageInfo, right.pageInfo],
      similarity: Math.max(...shares),
      passageCounts: [left.text.passages.length, right.text.passages.length],
      review: reviewKeyElements(left.keyElements, right.keyElements, idsFrom),
      bidders: [bidderOf(left), bidderOf(right)],
    }
  }
}
