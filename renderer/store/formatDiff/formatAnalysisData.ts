import { t } from '@/base/i18n'
import { randomUuid } from '@/base/values/randomUuid'
import { DIFF_TYPE, getDiffTypeDetail } from '../differenceTypes'
import { type DiffTypeGroup, groupByType } from './getDiffTypes'
import type { AnalysisItem, MultiDiffItem, Place } from './MultiDiffItem'

const SPACE_CHECK = 'space_check'

const defaultReasons = (): Readonly<Record<string, string>> => ({
  [SPACE_CHECK]: t('空格检查'),
  [DIFF_TYPE.DATE_CHECK]: t('日期检查'),
})

/** Lower codes are format errors, unless they come from the source "mold". */
const FIRST_WORDING_CODE = 20000

/** Entries for the findings that have a place in the main document. */
export function formateMultiAnalysisData(items: readonly AnalysisItem[]): MultiDiffItem[] {
  return items.flatMap((item) => {
    const place = findPlace(item)
    if (!place) return []

    const { id, type, from } = item
    const reason = item.reason || defaultReasons()[item.task_type]
    const leftBlocks = Object.entries(item.outlines ?? {}).flatMap(([page, rects]) =>
      rects.map((outline) => ({ id: randomUuid(), page: Number(page), outline, type })),
    )
    const boxes = { leftBlocks, leftBoxes: [], rightBoxes: [], rightBlocks: [], leftFirstBox: { ...place } }
    return {
      id,
      type,
      sub1_diffs: { type, reason, from, ...boxes },
      leftFirstBox: place,
      originData: item,
      diffType: getDiffTypeDetail(type, reason),
    }
  })
}

/** Gives format findings the type "format_check", in place, and groups those that have a place. */
export function getAnalysisDiffTypes(items: readonly AnalysisItem[]): DiffTypeGroup[] {
  for (const item of items) {
    if (isFormatFinding(item)) item.type = DIFF_TYPE.FORMAT_CHECK
  }
  const members = items.filter(findPlace).map(({ id, type }) => ({ id, type }))
  return [...groupByType(members)].map(([type, data]) => ({ ...getDiffTypeDetail(type), data, count: data.length }))
}

function isFormatFinding({ type, from, code }: AnalysisItem): boolean {
  return type === SPACE_CHECK || (from !== 'mold' && code !== undefined && code < FIRST_WORDING_CODE)
}

/** The first rectangle of the first page. */
function findPlace({ outlines }: AnalysisItem): Place | undefined {
  const [page, rects] = Object.entries(outlines ?? {})[0] ?? []
  return rects?.length ? { page: Number(page), outline: rects[0] } : undefined
}
