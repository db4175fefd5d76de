import { boxAround } from './boxes'
import { columnOf } from './ColumnedText'
import { type Group, itemsOf } from './whiteSpace'

/** The cells of such rows, each as wide as the text of its column. */
export function findSpacedCells(rows: readonly Group[], edges: readonly number[]): Group[][] {
  const [left, , right] = boxAround(rows)
  const sides = [left, ...edges, right]
  const columns = sides.slice(1).map((side, index) => {
    const own = itemsOf(rows).filter((item) => columnOf(item, edges) === index && item.box[2] <= side)
    const [from, , to] = boxAround(own)
    return own.length > 0 ? [from, to] : [sides[index], side]
  })
  return rows.map(({ items, box: [, top, , bottom] }) =>
    columns.map(([from, to], index): Group => {
      const own = items.filter((item) => columnOf(item, edges) === index)
      return { items: own, box: boxAround([{ box: [from, top, to, bottom] }, ...own]) }
    }),
  )
}
