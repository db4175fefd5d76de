import { h } from 'vue'
import { t } from '@/base/i18n'
import TooltipOver from '@/base/notices/TooltipOver.vue'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import type { ListColumn } from './ListColumn'

// The columns that a table of any kind of row has.

/** Text that is cut with an ellipsis, and shown whole in a tooltip, when it does not fit. */
export function textColumn<Row = CompareRecord>(
  header: ListColumn['header'],
  width: number,
  read: (row: Row) => string | number | null | undefined,
): ListColumn<Row> {
  return { header, width, cell: (row) => h(TooltipOver, { content: String(read(row) ?? '') }) }
}

/** Pinned, because it holds what the user came for and some editions' tables are wider than many a window. */
export function operationColumn<Row = CompareRecord>(width: number, cell: ListColumn<Row>['cell']): ListColumn<Row> {
  return { header: t('操作'), width, pinned: 'right', interactive: true, cell }
}
