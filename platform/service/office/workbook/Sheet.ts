import type { Run } from '../OfficeDocument'

export interface SheetCell {
  /** Both count from 0. */
  row: number
  column: number
  /** The value as its format shows it. */
  text: string
  /** The value in full, which a format may round or hide. */
  exact: string
  isNumber: boolean
  /** Its text is a date and nothing else. Programs write the same date differently, each for its own language. */
  isDate?: boolean
}

export interface Merge {
  top: number
  left: number
  bottom: number
  right: number
}

/** What a sheet holds beside its cells: a note, a text box, a picture, a header. */
export interface SheetExtra {
  runs: Run[]
  /** The address of the cell that a note belongs to. */
  address?: string
}

export interface Sheet {
  name: string
  isHidden: boolean
  /** The used cells only, row by row. */
  cells: SheetCell[]
  merges: Merge[]
  hiddenRows: ReadonlySet<number>
  /** Widths count characters. */
  columnRanges: { first: number; last: number; width?: number; isHidden: boolean }[]
  extras: SheetExtra[]
}
