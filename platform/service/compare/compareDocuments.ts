import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { PageInfo } from '@/session/protocol/CompareInfo'
import type { DiffRecord, Side } from '@/session/protocol/DiffRecord'
import { getDiffFilterType } from '@/store/differenceTypes'
import { tokensOf } from '../documents/Passage'
import type { ReadDocument } from '../documents/ReadDocument'
import type { ComparisonResult } from './ComparisonResult'
import { comparePassages, type PlacedChange } from './comparePassages'
import { editSize } from './describe/findEdits'
import { comparePlaces } from './places/comparePlaces'
import { adoptRunningTexts } from './prepare/adoptRunningTexts'
import { joinBrokenBlanks } from './prepare/joinBrokenBlanks'
import { leaveOutBullets } from './prepare/leaveOutBullets'
import { leaveOutFrames } from './prepare/leaveOutFrames'
import { pairPictures } from './prepare/pairPictures'
import { readDiagramsAlike } from './prepare/readDiagramsAlike'
import { readListsAlike } from './prepare/readListsAlike'
import { shareDrawings } from './prepare/shareDrawings'
import { buildSyllabus, type ComparedPair } from './records/buildSyllabus'
import { findHeadings } from './records/findHeadings'
import { findSeals } from './records/findSeals'
import { addPages, toContext, toRecord } from './records/toRecord'
import { compareRunningTexts } from './running-texts/compareRunningTexts'

/** The option that leaves each kind out. An option that was not sent leaves nothing out. */
const IGNORED_BY: Record<string, keyof CompareConfig | undefined> = {
  page_header: 'ignore_header_footer',
  page_footer: 'ignore_header_footer',
  punctuation: 'ignore_punctuations',
  letter_case: 'ignore_case',
  arabic_numeral: 'ignore_arabic_numeral',
  chapter_numeral: 'ignore_chapt_numbers',
  chapter_title_insert: 'ignore_chapter_title',
  chapter_title_delete: 'ignore_chapter_title',
  chapter_title_replace: 'ignore_chapter_title',
  document_catalog_page: 'ignore_diff_on_toc_page',
  document_catalog_level: 'ignore_catalog_level',
}

/** The client knows inserted, deleted and changed headers and footers, and no finer kinds of them. */
function asRunningText(change: PlacedChange, subType: string): PlacedChange {
  return { ...change, subType, type: /^para_(insert|delete)/.test(change.type) ? change.type : 'chars_change' }
}

export const pageInfoOf = ({ pages }: ReadDocument) =>
  pages.map(({ width, height }, page): PageInfo => ({ page, size: [width, height], ret_rotation: 0 }))

/** In percent, rounded down: 100 means that nothing differs, in the running texts either. */
function similarityOf(changes: readonly PlacedChange[], documents: readonly ReadDocument[]): number {
  if (changes.length === 0) return 100
  const changed = changes.flatMap(({ edits }) => edits).reduce((sum, edit) => sum + editSize(edit), 0)
  const all = tokensOf(
    documents.flatMap(({ body, page_header, page_footer }) => [...body, ...page_header, ...page_footer]),
  )
  return Math.min(Math.floor(1000 * (1 - changed / (all.length || 1))), 999) / 10
}

/**
 * Compares two documents, one folder after the other: what is only read in two ways is evened out (`prepare/`), passages
 * are aligned (`align/`), the words inside those that differ described (`describe/`) and looked at again (`places/`), and
 * headers and footers come last (`running-texts/`). A step that leaves out or rearranges passages copies them; what is only
 * noted on a word, such as its picture's name or its cell, is written into it.
 */
export function compareDocuments(
  first: ReadDocument,
  second: ReadDocument,
  config: CompareConfig = {},
  idsFrom = 0,
  showLife?: () => void,
): ComparisonResult {
  shareDrawings([first, second])
  const running = [adoptRunningTexts(first, second), adoptRunningTexts(second, first)] as const
  const read = [readDiagramsAlike(...running), readDiagramsAlike(running[1], running[0])] as const
  leaveOutFrames(read)
  const [left, right] = readListsAlike(...pairPictures(...leaveOutBullets(...joinBrokenBlanks(...read))))
  const differences: DiffRecord[] = []
  const contexts: ComparisonResult['contexts'] = {}
  const counts: Record<string, number> = {}

  function report(change: PlacedChange, ...repeats: PlacedChange[]) {
    const option = IGNORED_BY[change.subType ?? '']
    if (option && config[option]) return []
    const id = idsFrom + differences.length + 1
    const record = toRecord(change, id, { left, right })
    const type = getDiffFilterType(record)
    for (const repeat of repeats) addPages(record, toRecord(repeat, id, { left, right }))
    differences.push(record)
    contexts[id] = toContext(change, ...repeats)
    counts[type] = (counts[type] ?? 0) + 1
    return [{ diff_id: id, type }]
  }

  showLife?.()
  const compared = comparePassages(left.body, right.body, config)
  showLife?.()
  const body = comparePlaces(compared)
  showLife?.()
  const seals = findSeals(body, { left, right })
  const pairs = body.map((pair): ComparedPair => {
    const diffs = pair.changes.flatMap((change) => {
      const [first, ...repeats] = seals.find((slices) => slices.includes(change)) ?? [change]
      return change === first ? report(change, ...repeats) : []
    })
    return { ...pair, diffs }
  })
  const headingsOf = (side: Side) =>
    findHeadings(
      pairs.flatMap((pair) => pair[side]),
      { left, right }[side].pages,
    )
  const headings = { left: headingsOf('left'), right: headingsOf('right') }
  const total_diff = differences.length
  const runningTexts = compareRunningTexts({ left, right }, body, config).map(({ zone, changes }) =>
    changes.map((change) => asRunningText(change, zone)),
  )
  for (const [change, ...repeats] of runningTexts) report(change, ...repeats)

  return {
    differences,
    total_diff,
    detail_diff_count: counts,
    contexts,
    syllabus: [buildSyllabus(pairs, 'left', headings), buildSyllabus(pairs, 'right', headings)],
    pageInfo: [pageInfoOf(left), pageInfoOf(right)],
    similarity: similarityOf(
      [...body.flatMap(({ changes }) => changes), ...runningTexts.map(([change]) => change)],
      [left, right],
    ),
  }
}
