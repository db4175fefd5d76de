/** Left, top, right, bottom in points of the unrotated page, origin at the top left, y down. */
export type PageRect = [x1: number, y1: number, x2: number, y2: number]

/** The `type` of a region of the page's layout, as against an element with text of its own. */
export const PAGE_BLOCK_TYPE = 'PAGE_BLOCK_ITEM'

/** The table that a cell belongs to. */
export interface ElementBlockTable {
  index: number
  page: number
  outline: PageRect
  /** Positions of the lines between rows and between columns. */
  grid: { rows: number[]; columns: number[] }
  /** Groups of merged cells as [row, column]; the first of a group holds its text. */
  merged?: [row: number, column: number][][]
  /** Keyed by row and column joined by "_". */
  cells: Record<string, { text: string }>
  /** The index of the table that this one continues, or the merged tables' cells by table index. */
  page_merged_table?: number | { cells_idx: Record<string, Record<string, unknown>> } | null
}

/** One element of a page. The engine reads `type` and `outline`; the rest is kept for the viewer. */
export interface ElementBlockInfo {
  /** "PARAGRAPH…", "TABLE_CELL", "PAGE_BLOCK_ITEM" or the name of another kind of element. */
  type: string
  outline: PageRect
  /** The element's number in the document. All cells of one table part carry the part's number. */
  index?: number
  /** A host's own id for the element. */
  uuid?: string
  /** From 0. */
  page?: number
  row?: number
  /** A table cell's row and column joined by "_". */
  cell?: string
  /** Not stored: the rect of a cell's whole row, added where a line is compared with the row. */
  rowOutline?: PageRect
  tableId?: string | number
  table?: ElementBlockTable
  /** For a paragraph split across columns or pages: its pieces in reading order. */
  page_merged_paragraph?: { paragraph_indices: number[] } | null
}
