import { h } from 'vue'
import { formatDateTime } from '@/base/format/formatDateTime'
import { t } from '@/base/i18n'
import type { TaskCompare } from '@/session/api/tasks'
import { operationColumn, textColumn } from '../table/basicColumns'
import type { ListColumn } from '../table/ListColumn'
import TaskDocumentCell from './TaskDocumentCell.vue'
import TaskOperations from './TaskOperations.vue'
import type { DocumentNumber, TaskRow } from './TaskRow'

interface ColumnHost {
  canEdit: boolean
  chooseFile(row: TaskRow, document: DocumentNumber, file: File): void
  retry(row: TaskRow): void
  restart(id: number): void
  openComment(record: TaskCompare): void
  remove(row: TaskRow): void
}

/** The columns of one task's comparisons. */
export function taskColumns({
  canEdit,
  chooseFile,
  retry,
  restart,
  openComment,
  remove,
}: ColumnHost): ListColumn<TaskRow>[] {
  const documentColumn = (header: string, document: DocumentNumber): ListColumn<TaskRow> => ({
    header,
    width: 200,
    minWidth: 180,
    grows: true,
    cell: (row) =>
      h(TaskDocumentCell, {
        row,
        document,
        canChoose: canEdit || document === 1,
        onChoose: (file) => chooseFile(row, document, file),
        onRetry: () => retry(row),
      }),
  })

  const columns: ListColumn<TaskRow>[] = [
    { ...textColumn<TaskRow>(t('任务编号'), 100, ({ record }) => record?.id), minWidth: 84 },
    documentColumn(t('文档1'), 1),
    documentColumn(t('文档2'), 2),
    {
      ...textColumn<TaskRow>(t('上传人'), 120, ({ record }) => (record?.canceled ? '-' : record?.file2_username)),
      minWidth: 96,
    },
    {
      header: t('上传时间'),
      width: 180,
      minWidth: 110,
      wraps: true,
      cell: ({ record }) => (!record?.canceled && formatDateTime(record?.file2_updated_utc)) || '-',
    },
    { ...textColumn<TaskRow>(t('差异总数'), 100, ({ record }) => record?.total_diff ?? '-'), minWidth: 84 },
    operationColumn<TaskRow>(350, (row) =>
      h(TaskOperations, { row, canEdit, onRestart: restart, onComment: openComment, onRemove: () => remove(row) }),
    ),
  ]
  return columns.map((column) => ({ ...column, align: 'center' }))
}
