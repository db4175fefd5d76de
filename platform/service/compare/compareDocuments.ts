import type { PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { DiffRecord, PageRectMap, Side } from '@/session/protocol/DiffRecord'
import { getDiffFilterType } from '@/store/differenceTypes'
import { alignPassages } from './alignPassages'
import { buildSyllabus, type ComparedPair } from './buildSyllabus'
import type { ComparisonResult } from './ComparisonResult'
import { type Change, describeChanges } from './describeChanges'
import { editSize, type Span, spanTokens } from './findEdits'
import { type Passage, tokensOf } from './Passage'
import { readPassages } from './readPassages'
import { boxMap, gapMap, outlineMap } from './rectMaps'
import { textOf } from './tokenize'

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

/** A change, and for a side that has no part in it the place where it would stand. */
type PlacedChange = Change & { gaps: Record<Side, PageRectMap> }

function comparePassages(left: Passage[], right: Passage[], config: CompareConfig) {
  const pairs = alignPassages(left, right)
  const unpaired = new Set(pairs.flatMap(({ left, right }) => (left.length && right.length ? [] : [...left, ...right])))
  const lastRead: Partial<Record<Side, Passage>> = {}
  const gap = (last: Passage | undefined, [first]: Passage[]) =>
    last ? gapMap(last.tokens, 'below') : gapMap(first?.tokens ?? [], 'above')
  return pairs.map((pair) => {
    const changes = describeChanges(pair, unpaired, config).map(
      (change): PlacedChange => ({
        ...change,
        gaps: {
          left: pair.left.length ? {} : gap(lastRead.left, left),
          right: pair.right.length ? {} : gap(lastRead.right, right),
        },
      }),
    )
    lastRead.left = pair.left.at(-1) ?? lastRead.left
    lastRead.right = pair.right.at(-1) ?? lastRead.right
    return { ...pair, changes }
  })
}

/** The client knows inserted, deleted and changed headers and footers, and no finer kinds of them. */
function asRunningText(change: PlacedChange, subType: string): PlacedChange {
  return { ...change, subType, type: /^para_(insert|delete)/.test(change.type) ? change.type : 'chars_change' }
}

function toRecord({ type, subType, edits, around, gaps }: PlacedChange, id: number): DiffRecord {
  return {
    id,
    type,
    sub_diff_type: subType,
    left_box: { ...boxMap(edits.map(({ left }) => left)), ...gaps.left },
    right_box: { ...boxMap(edits.map(({ right }) => right)), ...gaps.right },
    left_outline: outlineMap(around.left),
    right_outline: outlineMap(around.right),
  }
}

const toContextSide = (span: Span) => ({ text: textOf(spanTokens(span)), ...boxMap([span]) })

const pageInfoOf = (pages: readonly PageLayout[]) =>
  pages.map(({ width, height }, page) => ({ page, size: [width, height] satisfies [number, number], ret_rotation: 0 }))

/** Compares two documents: passages are aligned first, then the words inside those that differ. */
export function compareDocuments(
  leftPages: readonly PageLayout[],
  rightPages: readonly PageLayout[],
  config: CompareConfig = {},
): ComparisonResult {
  const [left, right] = [readPassages(leftPages), readPassages(rightPages)]
  const differences: DiffRecord[] = []
  const contexts: ComparisonResult['contexts'] = {}
  const counts: Record<string, number> = {}

  function report(change: PlacedChange) {
    const option = IGNORED_BY[change.subType ?? '']
    if (option && config[option]) return []
    const id = differences.length + 1
    const record = toRecord(change, id)
    const type = getDiffFilterType(record)
    differences.push(record)
    contexts[id] = {
      diffs: change.edits.map((edit) => ({ left: toContextSide(edit.left), right: toContextSide(edit.right) })),
    }
    counts[type] = (counts[type] ?? 0) + 1
    return [{ diff_id: id, type }]
  }

  const body = comparePassages(left.body, right.body, config)
  const pairs = body.map((pair): ComparedPair => ({ ...pair, diffs: pair.changes.flatMap(report) }))
  const total_diff = differences.length
  for (const zone of ['page_header', 'page_footer'] as const) {
    const changes = comparePassages(left[zone], right[zone], config).flatMap(({ changes }) => changes)
    for (const change of changes) report(asRunningText(change, zone))
  }

  const changed = body.flatMap(({ changes }) => changes.flatMap(({ edits }) => edits.map(editSize)))
  const changedShare =
    changed.reduce((sum, size) => sum + size, 0) / (tokensOf([...left.body, ...right.body]).length || 1)
  return {
    differences,
    total_diff,
    detail_diff_count: counts,
    contexts,
    syllabus: [buildSyllabus(pairs, 'left'), buildSyllabus(pairs, 'right')],
    pageInfo: [pageInfoOf(leftPages), pageInfoOf(rightPages)],
    // rounded down: 100 means that nothing differs
    similarity: Math.floor(1000 * (1 - changedShare)) / 10,
  }
}
