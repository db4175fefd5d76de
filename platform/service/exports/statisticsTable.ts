import type { StatisticsRow } from '@/session/api/dashboard'
import type { Grouping } from '../administration/statisticsRows'
import { writeWorkbook } from './writeWorkbook'

const COMPARISON_COLUMNS = {
  compare_count: '任务比对数',
  compare_done: '分析完成任务',
  compare_failed: '异常任务',
  compare_deleted: '删除任务',
  diff_count: '分析总差异',
  average_diff_count: '平均差异数量',
  average_analysis_cost: '任务平均分析时间（分钟）',
  user_count: '用户总数',
  file_count: '用户上传文件数',
  file_page_count: '处理总页数',
  export_excels_count: '导出Excel',
  export_annotations_count: '导出批注文件',
}

const REPEAT_CHECK_COLUMNS = {
  container_count: '查重项目数',
  compare_count: '任务查重数',
  compare_done: '分析完成任务',
  compare_failed: '异常任务',
  container_deleted: '删除项目',
  similar_count: '分析总查重',
  average_similar_count: '平均查重数量',
  average_analysis_cost: '任务平均分析时间（分钟）',
  user_count: '用户总数',
  similar_file_count: '用户上传文件数',
  file_page_count: '处理总页数',
  export_excels_count: '导出Excel',
  average_page_analysis_cost: '每页耗时（s）',
}

function leadingColumns({ by_user, by_bu }: Grouping): Record<string, string> {
  if (by_user) return { username: '用户', user_origin_id: '账号', company: '所属企业' }
  return by_bu ? { bu_name: 'BU' } : { timestamp: '日期' }
}

interface StatisticsExport {
  rows: StatisticsRow[]
  grouping: Grouping
  isRepeatCheck: boolean
  resultPath: string
}

/** Writes the statistics as a workbook. An average of nothing is an empty cell. */
export async function statisticsTable({ rows, grouping, isRepeatCheck, resultPath }: StatisticsExport): Promise<void> {
  const columns = Object.entries({
    ...leadingColumns(grouping),
    ...(isRepeatCheck ? REPEAT_CHECK_COLUMNS : COMPARISON_COLUMNS),
  })
  await writeWorkbook(resultPath, {
    columns: columns.map(([key, title]) => ({
      title,
      width: Math.max(14, 2 * title.length + 2),
      format: key.startsWith('average') ? '0.00' : undefined,
    })),
    rows: rows.map((row) => columns.map(([key]) => row[key])),
  })
}
