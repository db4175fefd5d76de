import type { GridCell } from '@viewer/core/viewerUtils'
import type { TableAnnotationElement } from './TableAnnotationElement'

/** Horizontal or vertical. */
export type LineDirection = 'H' | 'V'

export interface TableLineChange {
  /** The line's direction as it is shown, which on a page lying on its side is not how it is stored. */
  dir: LineDirection
  action: 'ADD' | 'DELETE' | 'MOVE'
}

export interface TableCellActivation {
  eventName: 'annot-table-cell-active'
  event: MouseEvent
  /** The selected cells of the grid as shown, row by row. */
  cellData: GridCell[]
}

/** What lines and cells tell the element of their table. */
export type TableReport =
  | [name: 'annot-table-line-changed', payload: TableLineChange]
  | [name: 'annot-table-cell-active', payload: TableCellActivation]
  | [name: 'annot-table-span-cell' | 'annot-table-split-cell', payload?: undefined]

declare module '@viewer/core/library/ViewerEvents' {
  interface ViewerEvents {
    'annot-table-line-changed': TableLineChange & { annotation: TableAnnotationElement }
    'annot-table-cell-active': TableCellActivation & { annotation: TableAnnotationElement }
    'annot-table-span-cell': TableAnnotationElement
    'annot-table-split-cell': TableAnnotationElement
  }
}
