import { countBy, groupBy, orderBy, sortBy } from 'lodash-es'
import type { PageInfo } from '@/session/protocol/CompareInfo'
import type { ComparisonResult } from '../compare/ComparisonResult'
import { pageInfoOf } from '../compare/compareDocuments'
import type { ReadDocument } from '../documents/ReadDocument'
import { type CountedText, countText, type Stretch } from './CountedText'
import { findRelatedParties, type KnownCompany, type RelatedParty, readRelatedParties } from './findRelatedParties'
import { findRepeats, type Repeat, type RepeatRule } from './findRepeats'
import { type KeyElement, readKeyElements } from './readKeyElements'
import { type Review, reviewKeyElements } from './reviewKeyElements'
import { SeedIndex } from './SeedIndex'
import { countWords } from './stretches'
import { type RepeatPoint, toPoint } from './toPoint'
import { Vocabulary } from './Vocabulary'

/** Nobody steps through more places for one passage, and a clause on every page would make the square of the pages. */
const MAX_POINTS_OF_A_PASSAGE = 20

/** All that the pairs of a document need of it, worked out once. */
export interface PreparedDocument {
  text: CountedText
  seeds: SeedIndex
  keyElements: KeyElement[]
  /** Of a baseline, while related parties are checked. */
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

/** Rounded to a hundredth of a percent, but never to 0 or to 100. */
function shareOf(repeated: readonly Stretch[], { codes }: CountedText): number {
  const words = countWords(repeated)
  if (words === 0 || words === codes.length) return words && 100
  return Math.min(Math.max(Math.round((words / codes.length) * 10_000), 1), 9999) / 100
}

/**
 * Of each left passage the first few, in the order of both documents. Each name that a passage lists counts apart, or
 * a party that is named on every page would hide those beside it.
 */
function limitAndSort(repeats: readonly Found[], { passages }: CountedText): Found[] {
  const groups = groupBy(repeats, ({ isName, left, leftPassage }) => (isName ? left[0] : passages[leftPassage]).from)
  const kept = Object.values(groups).flatMap((own) => own.slice(0, MAX_POINTS_OF_A_PASSAGE))
  return sortBy(kept, 'leftPassage', ({ left }) => left[0].from, 'rightPassage')
}

const bidderOf = ({ keyElements }: PreparedDocument) =>
  keyElements.find(({ kind }) => kind === 'company-info')?.name ?? null

/** Checks the documents of one project against each other. */
export class RepeatChecker {
  readonly #vocabulary = new Vocabulary()

  constructor(private readonly whitelist: readonly string[] = []) {}

  /** With `companies`, the document is a baseline that lists related parties. */
  prepare(document: ReadDocument, companies?: readonly KnownCompany[]): PreparedDocument {
    const text = countText(document, this.whitelist, this.#vocabulary)
    return {
      text,
      seeds: new SeedIndex(text),
      keyElements: readKeyElements(document),
      parties: companies ? readRelatedParties(document, text, companies, this.#vocabulary) : [],
      pageInfo: pageInfoOf(document),
    }
  }

  check(left: PreparedDocument, right: PreparedDocument, rule: RepeatRule): RepeatResult {
    const named = left.parties.length > 0 ? findRelatedParties(left.parties, left.text, right.text) : undefined
    const { byName = [], byShortName = [] } = named ?? {}
    // A name that is long enough to be a repeat by itself is one point, not two.
    const placesOf = ({ left, right }: Repeat) => JSON.stringify([left, right])
    const namePlaces = new Set(byName.map(placesOf))
    const copied = findRepeats(left.text, right.text, right.seeds, rule)
    const repeats: Found[] = [
      ...byName.map((repeat) => ({ ...repeat, isName: true })),
      ...byShortName.map((repeat) => ({ ...repeat, isName: true, subType: 'company_abbreviation' })),
      ...orderBy(
        namePlaces.size > 0 ? copied.filter((repeat) => !namePlaces.has(placesOf(repeat))) : copied,
        'words',
        'desc',
      ),
    ]
    const points = limitAndSort(repeats, left.text).map((repeat, index) =>
      toPoint(repeat, index + 1, left.text, right.text),
    )

    // Looked for from the right as well: from the left, only the first places of a much-repeated passage are found.
    const fromRight = findRepeats(right.text, left.text, left.seeds, rule)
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
      review: reviewKeyElements(left.keyElements, right.keyElements),
      bidders: [bidderOf(left), bidderOf(right)],
    }
  }
}
