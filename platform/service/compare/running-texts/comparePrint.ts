import { compact, groupBy, intersection, maxBy, once, range, unzip } from 'lodash-es'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { Side } from '@/session/protocol/DiffRecord'
import { type Passage, tokensOf } from '../../documents/Passage'
import { type ReadDocument, RUNNING_ZONES, type RunningZone } from '../../documents/ReadDocument'
import { keyOf } from '../../documents/Token'
import type { NamedText } from '../../documents/WordSection'
import { type ChangedPair, comparePassages, type PlacedChange } from '../comparePassages'
import type { RunningDifference } from './compareRunningTexts'
import { expectTexts } from './expectTexts'
import { placeOf } from './PageTexts'

const wordsOf = (texts: readonly Passage[]) => tokensOf(texts).map(keyOf)
const wordingOf = (texts: readonly Passage[]) => wordsOf(texts).join(' ')

/** A page that has not the header or footer that it must have. */
interface WrongPage {
  page: number
  printed: Passage[]
  named: Passage[]
}

/**
 * Compares the headers and footers that a Word document names with those on the pages of its print, which is on the side
 * `print`. The same difference on several pages is one.
 */
export function comparePrint(
  documents: Record<Side, ReadDocument>,
  print: Side,
  body: readonly ChangedPair[],
  config: CompareConfig,
): RunningDifference[] {
  const [pdf, word] = print === 'left' ? [documents.left, documents.right] : [documents.right, documents.left]
  const textsFor = expectTexts(word.sections ?? [], body, print)
  const wordsOnPages = once(() => groupBy(tokensOf(pdf.body), ({ chars }) => chars[0]?.page))

  function findWrongPages(zone: RunningZone): WrongPage[] {
    const printedOn = groupBy(pdf[zone], (text) => placeOf(text).page)
    const passages = new Map(word[zone].map((passage) => [passage.node, passage]))
    const toPassages = (text: NamedText) =>
      text.flatMap(({ node }) => (node === undefined ? [] : (passages.get(node) ?? [])))
    return range(pdf.pages.length).flatMap((page) => {
      const printed = printedOn[page] ?? []
      const allowed = textsFor(page, zone).map(toPassages)
      if (allowed.some((texts) => wordingOf(texts) === wordingOf(printed))) return []
      const named = maxBy(allowed, (texts) => intersection(wordsOf(texts), wordsOf(printed)).length) ?? []
      return [{ page, printed, named }]
    })
  }

  function compare(zone: RunningZone, { page, printed, named }: WrongPage): PlacedChange[] {
    const [left, right] = print === 'left' ? [printed, named] : [named, printed]
    const changes = comparePassages(left, right, config).flatMap((pair) => pair.changes)
    const tokens = wordsOnPages()[page]
    if (printed.length > 0 || !tokens) return changes
    // the text that would stand beside what the page lacks
    const passage: Passage = { kind: 'paragraph', numbering: 0, tokens }
    return changes.map((change) => ({ ...change, neighbours: { [print]: { passage, after: zone === 'page_footer' } } }))
  }

  return RUNNING_ZONES.flatMap((zone) => {
    const alike = groupBy(findWrongPages(zone), ({ printed, named }) => [printed, named].map(wordingOf).join('\n'))
    return Object.values(alike).flatMap((pages) =>
      unzip(pages.map((page) => compare(zone, page))).map((changes) => ({ zone, changes: compact(changes) })),
    )
  })
}
