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
  /** Keyed by row and column joined by "_". */
  cells: Record<string, { text: string }>
  /** The index of the table that this one continues, or the merged tables' cells by table index. */
  page_merged_table?: number | { cells_idx: Record<string, string[]> } | null
}

/** One element of a page. The engine reads `type` and `outline`; the rest is kept for the viewer. */
export interface ElementBlockInfo {
  /** "PARAGRAPH…", "TABLE_CELL", "PAGE_BLOCK_ITEM" or the name of another kind of element. */
  type: string
  outline: PageRect
  /** The block's number on its page. */
  index?: number
  row?: number
  tableId?: string | number
  table?: ElementBlockTable
  /** For a paragraph split across columns or pages: its pieces in reading order. */
  page_merged_paragraph?: { paragraph_indices: number[] } | null
}
