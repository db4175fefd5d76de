import type { VNodeChild } from 'vue'
import type { CompareListQuery, CompareRecord } from '@/store/modules/CompareRecord'

/** Empty while the server's own order holds. */
export type ListOrder = Pick<CompareListQuery, 'order_by' | 'desc'>

export interface ListColumn {
  header: string | (() => VNodeChild)
  /** In CSS pixels. For a column that `grows`, the least. */
  width: number
  grows?: boolean
  align?: 'center' | 'right'
  /** Stays in sight while the table scrolls sideways. */
  pinned?: 'left' | 'right'
  /** Makes the header sort on the server. A table has at most one such column. */
  sort?: Pick<ListOrder, 'order_by'>
  /** Has controls of its own: a click on it does not open or close the row. */
  interactive?: boolean
  cell(row: CompareRecord): VNodeChild
}

/** A column with the class and style that its header and its cells share. */
export interface PlacedColumn extends ListColumn {
  cellAttributes: { class: (string | undefined)[]; style: { flex: string; left?: string } }
}

/** `start` is the room that is taken before the first column. */
export function placeColumns(columns: readonly ListColumn[], start: number): PlacedColumn[] {
  let left = start
  return columns.map((column) => {
    const style = {
      flex: `${column.grows ? 1 : 0} 0 ${column.width}px`,
      ...(column.pinned === 'left' && { left: `${left}px` }),
    }
    left += column.width
    const classes = [column.align, column.pinned && `pinned-${column.pinned}`]
    return { ...column, cellAttributes: { class: classes, style } }
  })
}
