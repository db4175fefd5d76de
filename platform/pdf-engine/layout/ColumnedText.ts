import { boxAround } from './boxes'
import type { LayoutLine } from './PageLayout'
import { type Group, itemsOf, type Placed } from './whiteSpace'

/** Whether lines below each other are a table's cell, or its beginning, where another document tells. */
export type FindCell = (lines: readonly LayoutLine[]) => 'whole' | 'beginning' | undefined

/** The text of a table, cut where its columns meet. */
export interface ColumnedText {
  bands: readonly Group[]
  /** Where the columns meet, from the left. */
  edges: readonly number[]
  em: number
  findCell?: FindCell
}

export interface Column extends Group {
  /** Counts from the left, the empty ones too. */
  index: number
}

/** In points: a text may begin so much before its column. */
const TOLERANCE = 1

/** The number of the column in which an item begins. */
export function columnOf({ box }: Placed, edges: readonly number[]): number {
  const next = edges.findIndex((edge) => edge > box[0] + TOLERANCE)
  return next < 0 ? edges.length : next
}

/** The columns that have text. */
export function columnsOf({ bands, edges }: ColumnedText): Column[] {
  const columns = Array.from({ length: edges.length + 1 }, (): Placed[] => [])
  for (const item of itemsOf(bands)) columns[columnOf(item, edges)].push(item)
  return columns.flatMap((items, index) => (items.length > 0 ? [{ index, items, box: boxAround(items) }] : []))
}
