import { formatToThousandths } from '@/base/format/formatToThousandths'
import { t } from '@/base/i18n'
import { textColumn } from '@/lists/table/basicColumns'
import type { ListColumn } from '@/lists/table/ListColumn'
import type { StatisticsRow } from '@/session/api/dashboard'
import { isEdition } from '@/session/edition'
import { featurePerimeter } from '@/session/perimeters'
import { type DashboardSearch, isByTime, TAB_KEY, TASK_TYPE } from './dashboardQuery'

/** The server's rows have no key: `id` is their place on the page. */
export type TableRow = StatisticsRow & { id: number }

export interface Figure {
  key: string
  label: string
}

const LABELS = {
  compare_count: t('任务比对数'),
  compare_done: t('分析完成任务'),
  compare_failed: t('异常任务'),
  compare_deleted: t('删除任务'),
  container_count: t('查重项目数'),
  container_deleted: t('删除项目'),
  diff_count: t('分析总差异'),
  similar_count: t('分析总查重'),
  average_diff_count: t('平均差异数量'),
  average_similar_count: t('平均查重数量'),
  average_analysis_cost: t('任务平均分析时间（分钟）'),
  average_page_analysis_cost: t('每页耗时（s）'),
  user_count: t('用户总数'),
  file_count: t('用户上传文件数'),
  similar_file_count: t('用户上传文件数'),
  file_page_count: t('处理总页数'),
  export_excels_count: t('导出Excel次数'),
  export_annotations_count: t('导出批注文件次数'),
}

const figures = (...keys: (keyof typeof LABELS)[]): Figure[] => keys.map((key) => ({ key, label: LABELS[key] }))

export const CompareSummaryItems = [
  figures('compare_count', 'compare_done', 'compare_failed', 'compare_deleted'),
  figures('diff_count', 'average_diff_count', 'average_analysis_cost'),
  figures('user_count', 'file_count', 'file_page_count', 'export_excels_count', 'export_annotations_count'),
]

export const SimilarSummaryItems = [
  [
    ...figures('container_count'),
    { key: 'compare_count', label: t('任务查重数') },
    ...figures('compare_done', 'compare_failed', 'container_deleted'),
  ],
  figures('similar_count', 'average_similar_count', 'average_analysis_cost'),
  figures('user_count', 'similar_file_count', 'file_page_count', 'export_excels_count'),
]

export const CompareTableColumns = CompareSummaryItems.flat()
export const SimilarTableColumns = [...SimilarSummaryItems.flat(), ...figures('average_page_analysis_cost')]

export const TWO_DECIMAL_KEYS = ['average_analysis_cost', 'average_diff_count', 'average_similar_count']
const SORTED_KEYS = ['container_count', 'compare_count', 'compare_done']

/** A figure as summary and table show it. */
export function formatFigure(key: string, value: unknown): string {
  if (typeof value !== 'number') return '-'
  const rounded = TWO_DECIMAL_KEYS.includes(key) ? Number(value.toFixed(2)) : value
  return String(featurePerimeter.enableStatisticsThousandths() ? formatToThousandths(rounded) : rounded)
}

function leadingColumns(tab: string): ListColumn<TableRow>[] {
  const field = (title: string, key: string) => textColumn<TableRow>(title, 108, (row) => row[key])
  if (isByTime(tab)) return [field(t('日期'), 'timestamp')]
  if (tab === TAB_KEY.BU) return [field('BU', 'bu_name')]
  if (isEdition('NEMBRA'))
    return [field(t('用户姓名'), 'username'), field('BU', 'bu_name'), field(t('账号'), 'user_origin_id')]
  if (isEdition('PAVOSK')) return [textColumn(t('用户'), 180, (row) => `${row.user_origin_id}（${row.username}）`)]
  return [...(isEdition('ORBEL') ? [field(t('所属企业'), 'company')] : []), field(t('用户'), 'username')]
}

/** Wide enough for the title in two lines, and for the sort arrows. In CSS pixels. */
const widthOf = (label: string, isSorted: boolean) =>
  Math.max(72, 14 + 14 * Math.ceil(label.length / 2) + (isSorted ? 22 : 0))

export function dashboardColumns({ statisticsType, taskType }: DashboardSearch): ListColumn<TableRow>[] {
  const sortsFiles = isEdition('NEMBRA') && !isByTime(statisticsType)
  const shown = taskType === TASK_TYPE.SIMILARITY ? SimilarTableColumns : CompareTableColumns
  const dataColumns = shown.map(({ key, label }): ListColumn<TableRow> => {
    const isSorted = SORTED_KEYS.includes(key) || (sortsFiles && key === 'file_count')
    return {
      ...textColumn<TableRow>(label, widthOf(label, isSorted), (row) => formatFigure(key, row[key])),
      align: 'center',
      grows: true,
      wraps: true,
      sort: isSorted ? { order_by: key } : undefined,
    }
  })
  return [...leadingColumns(statisticsType), ...dataColumns]
}
