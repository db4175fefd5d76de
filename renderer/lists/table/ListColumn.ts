import type { CSSProperties, VNodeChild } from 'vue'
import type { CompareListQuery, CompareRecord } from '@/session/protocol/CompareRecord'

/** Empty while the server's own order holds. */
export type ListOrder = Pick<CompareListQuery, 'order_by' | 'desc'>

/** What a table needs of a row: a key that stays the same over reloads. */
export interface ListRow {
  id: number | string
}

export interface ListColumn<Row = CompareRecord> {
  header: string | (() => VNodeChild)
  /** In CSS pixels. */
  width: number
  /** How far the column gives way in a narrow window before the table scrolls sideways. Not at all when absent. */
  minWidth?: number
  /** Takes the room that is left over, and is the last to give way. */
  grows?: boolean
  /** Goes on in a second line where it has given way. */
  wraps?: boolean
  align?: 'center' | 'right'
  /** Stays in sight while the table scrolls sideways. */
  pinned?: 'left' | 'right'
  /** Makes the header sort on the server. */
  sort?: Pick<ListOrder, 'order_by'>
  /** Has controls of its own: a click on it does not open or close the row. */
  interactive?: boolean
  cell(row: Row): VNodeChild
}

/** A column with the class and style that its header and its cells share. */
export interface PlacedColumn<Row> extends ListColumn<Row> {
  minWidth: number
  cellAttributes: { class: unknown[]; style: CSSProperties }
}

/** The width that some columns have together at their narrowest. In a narrow window each saves some padding. */
export const narrowest = (width: number, columns = 1) => `calc(${width}px - ${columns} * var(--saved-padding))`

/** `start` is the room that is taken before the first column. */
export function placeColumns<Row>(columns: readonly ListColumn<Row>[], start: number): PlacedColumn<Row>[] {
  let left = start
  return columns.map((column, index) => {
    const minWidth = Math.min(column.width, column.minWidth ?? column.width)
    const style = {
      flex: `${column.grows ? '1 1' : '0 100'} ${column.width}px`,
      minWidth: narrowest(minWidth),
      ...(column.pinned === 'left' && { left: narrowest(left, index) }),
    }
    // pins matter only while the table scrolls, and then every column is at its narrowest
    left += minWidth
    const classes = [column.align, column.pinned && `pinned-${column.pinned}`, { wraps: column.wraps }]
    return { ...column, minWidth, cellAttributes: { class: classes, style } }
  })
}
