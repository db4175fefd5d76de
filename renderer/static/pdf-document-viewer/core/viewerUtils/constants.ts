/** Class of every viewer's application container. */
export const VIEWER_ROOT_CLASS = 'pdf-document-viewer'

/** Side, in points, of the square that a note or reply takes at the top left of its parent. */
export const POPUP_OFFSET = 20

/** Side, in CSS pixels, of the square around a polygon's first vertex in which a click closes it. */
export const POLYGON_CLOSURE_SIZE = 15

/** Red, green and blue from 0 to 255. A new record takes a copy. */
export const DEFAULT_ANNOTATION_COLOR: readonly [number, number, number] = Object.freeze([72, 145, 243] as const)

export const ElementBlockType = { TABLE_CELL: 'TABLE_CELL' } as const

/** What a double or triple click selects. */
export const SelectionMode = {
  SelectElement: 'SelectElement',
  SelectWord: 'SelectWord',
  SelectTable: 'SelectTable',
  SelectCell: 'SelectCell',
} as const
export type SelectionMode = (typeof SelectionMode)[keyof typeof SelectionMode]

/** Values of the option `prefetchStrategy`. */
export const PrefetchStrategy = { DISABLE: 0, USE_JSON: 1 } as const

/** Where the viewers keep the user's preferences, and each document's last place and zoom, in `localStorage`. */
export const PREFERENCES_KEY = 'pdfjs.preferences'
export const VIEW_HISTORY_KEY = 'pdf-document-viewer.views'
