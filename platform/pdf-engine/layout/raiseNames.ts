import { boxAround, centerY } from './boxes'
import { columnOf } from './ColumnedText'
import { type Group, joinGroups, type Placed, textOf } from './whiteSpace'

/** In em. */
const SAME_PLACE = 0.2
/** By chance a name stands in the middle of the rows that it begins. */
const LEAST_CENTRED = 2

const joinItems = (items: Placed[]): Group => ({ items, box: boxAround(items) })

/** Where the rows begin that each name stands in the middle of. Nothing where they are not all the rows there are. */
function findCentred(names: readonly Group[], rows: readonly Group[], em: number): number[] {
  const starts = [0]
  for (const name of names) {
    const start = starts[starts.length - 1]
    const last = rows.findIndex(
      ({ box }, index) =>
        index >= start && Math.abs((rows[start].box[1] + box[3]) / 2 - centerY(name.box)) < SAME_PLACE * em,
    )
    if (last < 0) return []
    starts.push(last + 1)
  }
  return starts.pop() === rows.length ? starts : []
}

/**
 * The name of several rows, say of a chapter, may stand in their middle. It goes to the first of them, where other prints
 * of the table have it. A mark in the first column is no name.
 */
export function raiseNames(rows: Group[], edges: readonly number[], em: number): Group[] {
  const isName = (item: Placed) => columnOf(item, edges) === 0 && /[\p{L}\p{N}]/u.test(textOf(item))
  const others = rows.map(({ items }) => joinItems(items.filter((item) => !isName(item))))
  const names = rows.map(({ items }) => items.filter(isName)).filter((items) => items.length > 0)
  if (names.length === rows.length || others.some(({ items }) => items.length === 0)) return rows
  const starts = findCentred(names.map(joinItems), others, em)
  const isMerged = (start: number, index: number) => (starts[index + 1] ?? rows.length) - start > 1
  if (starts.filter(isMerged).length < LEAST_CENTRED) return rows
  return others.map((row, index) => {
    const name = starts.indexOf(index)
    return name < 0 ? row : joinGroups([joinItems(names[name]), row])
  })
}
