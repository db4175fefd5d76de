import { h } from 'vue'
import { formatDateTime } from '@/base/format/formatDateTime'
import { t } from '@/base/i18n'
import TooltipOver from '@/base/notices/TooltipOver.vue'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import type { ListColumn } from './ListColumn'

// The columns that a table of any kind of row has.

/** Text that is cut with an ellipsis, and shown whole in a tooltip, when it does not fit into `maxLines`. */
export function textColumn<Row = CompareRecord>(
  header: ListColumn['header'],
  width: number,
  read: (row: Row) => string | number | null | undefined,
  maxLines = 1,
): ListColumn<Row> {
  const cell = (row: Row) => h(TooltipOver, { content: String(read(row) ?? ''), maxLines })
  return { header, width, wraps: maxLines > 1, cell }
}

/** A date with its time, which wraps in a narrow window. The server gives 0 or nothing for what has not happened. */
export function timeColumn<Row = CompareRecord>(header: string, field: keyof Row): ListColumn<Row> {
  const cell = (row: Row) => (Number(row[field]) ? formatDateTime(Number(row[field])) : '')
  return { header, width: 180, minWidth: 110, wraps: true, cell }
}

/** Pinned, because it holds what the user came for and some editions' tables are wider than many a window. */
export function operationColumn<Row = CompareRecord>(width: number, cell: ListColumn<Row>['cell']): ListColumn<Row> {
  return { header: t('操作'), width, pinned: 'right', interactive: true, cell }
}
