/*
 * Describes the table of the queue of comparisons, with place, names, source and buttons to move a
 * row. The columns hold no state: moving to the top or bottom goes to the callbacks passed in, and
 * the shown priority follows from the row's `place`.
 */
import { Bottom, Rank, Top } from '@element-plus/icons-vue'
import { ElButton } from 'element-plus'
import { h } from 'vue'
import { formatDateTime } from '@/base/format/formatDateTime'
import { t } from '@/base/i18n'
import RowIconButton from '@/lists/operations/RowIconButton.vue'
import { getProjectIdLabel } from '@/lists/rowRules'
import { operationColumn, textColumn } from '@/lists/table/basicColumns'
import type { ListColumn } from '@/lists/table/ListColumn'
import type { QueuedCompare } from '@/session/api/compareQueue'
import { getFileIconSuffix } from '@/session/api/fileKinds'
import { customerTextPerimeter as customerText } from '@/session/perimeters'
import DocumentName from '../DocumentName.vue'

/** `place` counts the shown rows from 0. */
export type QueueRow = QueuedCompare & { place: number }

/**
 * `isSearch` is a function so that a cell asks for the state when it is drawn, not when the
 * columns are built.
 */
interface QueueActions {
  isSearch(): boolean
  toTop(row: QueueRow): void
  toBottom(row: QueueRow): void
}

/**
 * Every type other than similarity and task counts as a project.
 */
function sourceText({ cmp_type }: QueuedCompare): string {
  if (cmp_type === 'similarity') return t('文档查重')
  return cmp_type === 'task' ? customerText.taskTitle() : customerText.projectTitle()
}

/**
 * A task's name gets no suffix, and a similarity check is shown as a folder. For the rest the
 * suffix comes from the name and the row.
 */
function nameCell(row: QueuedCompare, name?: string) {
  if (row.cmp_type === 'task') return h(DocumentName, { name })
  return h(DocumentName, { name, suffix: row.cmp_type === 'similarity' ? 'folder' : getFileIconSuffix(name, row) })
}

export function queueColumns({ isSearch, toTop, toBottom }: QueueActions): ListColumn<QueueRow>[] {
  const text = textColumn<QueueRow>
  // `place` starts at 0, so the first row shows priority 1. The drag button has no click handler
  // here, only its class, and is disabled during a search.
  return [
    text(t('优先级'), 70, (row) => row.place + 1),
    text(customerText.tableCellTitle().id, 100, getProjectIdLabel),
    { header: t('比对1'), width: 160, grows: true, cell: (row) => nameCell(row, row.name1) },
    { header: t('比对2'), width: 160, grows: true, cell: (row) => nameCell(row, row.name2) },
    text(t('任务来源'), 160, sourceText),
    text(t('上传时间'), 200, (row) => formatDateTime(row.created_utc)),
    operationColumn(220, (row) => [
      h(ElButton, { class: 'drag-btn', size: 'small', icon: Rank, disabled: isSearch() }, () => t('拖动')),
      h(RowIconButton, { icon: Top, label: t('置顶'), onClick: () => toTop(row) }),
      h(RowIconButton, { icon: Bottom, label: t('置底'), onClick: () => toBottom(row) }),
    ]),
  ]
}
