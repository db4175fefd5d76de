import { ElButton } from 'element-plus'
import { h } from 'vue'
import { t } from '@/base/i18n'
import { operationColumn, textColumn } from '@/lists/table/basicColumns'
import type { ListColumn, ListRow } from '@/lists/table/ListColumn'
import type { TestDataset } from '@/session/api/testDatasets'
import FixStatusTag from './FixStatusTag.vue'
import { formatCommits, formatDate, middleEllipsis } from './testDatasetFormat'

export type DatasetRow = TestDataset & ListRow

function nameColumn(header: string, field: 'file1_name' | 'file2_name'): ListColumn<DatasetRow> {
  const cell = (row: DatasetRow) => h('span', { title: row[field] || '-' }, middleEllipsis(row[field]))
  return { header, width: 220, minWidth: 160, grows: true, wraps: true, cell }
}

export const datasetColumns = (openDetail: (row: DatasetRow) => void): ListColumn<DatasetRow>[] => [
  textColumn(t('测试集 ID'), 130, (row) => row.dataset_id),
  textColumn(t('原比对 ID'), 100, (row) => row.compare_id),
  nameColumn(t('左侧文件'), 'file1_name'),
  nameColumn(t('右侧文件'), 'file2_name'),
  textColumn(t('误报数'), 80, (row) => row.wrong_count),
  textColumn(t('已修复'), 80, (row) => row.fixed_count),
  { header: t('修复状态'), width: 100, cell: (row) => h(FixStatusTag, { status: row.fix_status }) },
  textColumn('Commit', 130, (row) => formatCommits(row.commit_hashes)),
  textColumn(t('创建时间'), 120, (row) => formatDate(row.compare_created_utc)),
  operationColumn(80, (row) =>
    h(ElButton, { type: 'primary', link: true, onClick: () => openDetail(row) }, () => t('详情')),
  ),
]
