import { centerY } from './boxes'
import { type ColumnedText, columnOf } from './ColumnedText'
import type { Group } from './whiteSpace'

// In em.
const SAME_HEIGHT = 0.15
/** From one line of a cell to the next, at most. */
const MAX_LEADING = 2.2

/**
 * The bands, with those tied together that are one row for sure: where cells are centred, the lines of a long one stand
 * above and below the others, which have none beside them.
 */
export function tieCentred({ bands, edges, em }: ColumnedText): Group[][] {
  const columns = bands.map(({ items }) => new Set(items.map((item) => columnOf(item, edges))))
  const heights = bands.map(({ box }) => centerY(box))
  const isNear = (a: number, b: number) => Math.abs(a - b) < SAME_HEIGHT * em
  /** Whether lines at both sides of a band, so many bands away, are those of one cell that it leaves out. */
  function isAround(index: number, distance: number): boolean {
    const [above, below] = [index - distance, index + distance]
    const [column, other] = [columns[above], columns[below]].map((own) => (own?.size === 1 ? [...own][0] : undefined))
    if (column === undefined || column !== other || columns[index].size < 2 || columns[index].has(column)) return false
    const leading = heights[index + 1] - heights[index - 1]
    return (
      leading < MAX_LEADING * em &&
      isNear(heights[above] + heights[below], 2 * heights[index]) &&
      isNear(heights[below] - heights[above], (2 * distance - 1) * leading)
    )
  }
  const tied = new Map<number, number>()
  for (const index of bands.keys()) {
    let distance = 0
    while (isAround(index, distance + 1)) distance++
    if (distance > 0) tied.set(index - distance, index + distance)
  }
  const parts: Group[][] = []
  for (let start = 0; start < bands.length; start++) {
    const end = tied.get(start) ?? start
    parts.push(bands.slice(start, end + 1))
    start = end
  }
  return parts
}
