import { RECHECK_CMP_TYPE, RECHECK_TYPE_INFO } from '@/session/api/recheckTypes'
import { readPageKey } from '@/store/formatDiff/formatBox'
import { columnsOf, type Row, type Table, writeWorkbook } from '../exports/writeWorkbook'
import { readContexts } from '../storage/resultFiles'
import type { StoredComparison } from '../storage/StoredComparison'
import type { RepeatResult } from './RepeatChecker'
import { readPairResult } from './readPairResult'
import type { Finding } from './reviewKeyElements'

interface ReportedPair {
  pair: StoredComparison
  result?: RepeatResult
}

interface ProjectExport {
  /** The project's pairs, each with the place of its stored result. One that has failed has none. */
  pairs: { pair: StoredComparison; path?: string }[]
  resultPath: string
}

const readPairs = ({ pairs }: ProjectExport): ReportedPair[] =>
  pairs.map(({ pair, path }) => ({
    pair,
    result: path === undefined ? undefined : { ...readPairResult(path, pair), contexts: readContexts(path) },
  }))

const PAIR_COLUMNS = { 查重ID: 8, 文档1: 26, 文档2: 26 }
const VERDICTS: Record<number, string> = {
  [RECHECK_CMP_TYPE.EQUAL]: '一致',
  [RECHECK_CMP_TYPE.CONFLICT]: '不一致',
  [RECHECK_CMP_TYPE.UN_MATCH]: '无对应项',
}

/** A table whose rows begin with their pair. `columns` gives the widths of the other columns by their titles. */
function toTable(
  sheet: string,
  columns: Record<string, number>,
  pairs: readonly ReportedPair[],
  rowsOf: (pair: ReportedPair) => Row[],
): Table {
  const rows = pairs.flatMap((reported) => {
    const { id, name1, name2 } = reported.pair
    return rowsOf(reported).map((row) => [id, name1, name2, ...row])
  })
  return { sheet, columns: columnsOf({ ...PAIR_COLUMNS, ...columns }), rows }
}

function pagesOf(boxes?: object | null): string {
  const pages = Object.keys(boxes ?? {}).map(readPageKey)
  return pages.flatMap((page) => (Number.isNaN(page) ? [] : page + 1)).join('、')
}

const failureOf = ({ pair }: ReportedPair) => `查重异常：${pair.err_msg}`
const pointsOf = ({ pair, result }: ReportedPair, areIgnored = false) =>
  result?.differences.filter(({ id }) => (pair.ignoredDiffs?.includes(id) ?? false) === areIgnored)

/** Writes every pair with its rate, which is that of all points, and the points that are not ignored. */
export async function repeatTable(job: ProjectExport): Promise<void> {
  const pairs = readPairs(job)
  const widths = { '重复率（%）': 13, 重复点: 9, 已忽略: 9, 状态: 40 }
  const rates = toTable('查重结果', widths, pairs, (reported) => [
    [
      reported.result?.similarity,
      pointsOf(reported)?.length,
      pointsOf(reported, true)?.length,
      reported.result ? '查重完成' : failureOf(reported),
    ],
  ])
  const columns = { 文档1页码: 11, 文档1内容: 50, 文档2页码: 11, 文档2内容: 50, 重复字数: 10, '重复率（%）': 13 }
  const points = toTable('重复内容', columns, pairs, (reported) =>
    (pointsOf(reported) ?? []).map(({ id, left_box, right_box, right, words_count, ratio }) => {
      const texts = reported.result?.contexts[id]?.diffs?.[0]
      const rightPages = pagesOf(right_box ?? right?.[0].boxes)
      return [
        pagesOf(left_box),
        texts?.left.text,
        rightPages,
        texts?.right.text,
        words_count ?? 0,
        Number((100 * (ratio ?? 0)).toFixed(2)),
      ]
    }),
  )
  await writeWorkbook(job.resultPath, rates, points)
}

function describeFinding(finding: Finding, scope: string): Row {
  const kind = Object.values(RECHECK_TYPE_INFO).find(({ key }) => key === finding.type)?.title
  const { left_text, left_boxes, right_text, right_boxes } = finding
  return [
    kind,
    scope,
    VERDICTS[finding.cmp_type],
    left_text,
    pagesOf(left_boxes),
    right_text,
    pagesOf(right_boxes),
    finding.comment,
  ]
}

/** Writes the key elements that remain after the review. A pair that was not reviewed says so. */
export async function keyElementTable(job: ProjectExport): Promise<void> {
  const columns = { 审查类型: 20, 范围: 12, 结论: 10, 内容1: 28, 页码1: 8, 内容2: 28, 页码2: 8, 说明: 50 }
  const sheet = toTable('关键要素', columns, readPairs(job), (reported) => {
    if (!reported.result)
      return [[undefined, undefined, '未审查', undefined, undefined, undefined, undefined, failureOf(reported)]]
    const { correlations, recheck_relations: within } = reported.result.review
    return [
      ...correlations.map((finding) => describeFinding(finding, '两份文档')),
      ...within.left.map((finding) => describeFinding(finding, '文档1')),
      ...within.right.map((finding) => describeFinding(finding, '文档2')),
    ]
  })
  await writeWorkbook(job.resultPath, sheet)
}
