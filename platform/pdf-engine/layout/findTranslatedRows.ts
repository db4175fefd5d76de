import { sortBy } from 'lodash-es'
import { SENTENCE_END } from '../text/clauseSigns'
import { leavesRoom } from './leavesRoom'
import { isUnspaced } from './scripts'
import { cutIntoBands, type Group, itemsOf, joinGroups, type Placed, splitBefore, textOf } from './whiteSpace'

/** Shares of Chinese or Japanese characters: a text has at least the first, and its translation at most the second. */
const UNSPACED = { least: 0.6, most: 0.2 }
// In em.
/** Above a paragraph there is so much more room than between the lines of one. */
const GAP_EXCESS = 0.25
/** The first lines of a paragraph and its translation stand at one height, but for what their fonts make of it. */
const SAME_TOP = 0.4

function shareOfUnspaced({ items }: Group): number {
  const letters = items.flatMap((item) => textOf(item).match(/\p{L}/gu) ?? [])
  return letters.filter(isUnspaced).length / letters.length
}

/** Which lines of a column begin a paragraph: surely, behind one that would have had room for more, or perhaps. */
function findStarts({ items, box }: Group, em: number) {
  const bands = cutIntoBands(items)
  const gaps = bands.map((band, index) => (index > 0 ? band.box[1] - bands[index - 1].box[3] : Infinity))
  const leading = Math.min(...gaps)
  const endOf = (index: number) => bands[index].items[bands[index].items.length - 1]
  const setOff = bands.filter((_, index) => index === 0 || gaps[index] > leading + GAP_EXCESS * em)
  const behind = (isEnd: (line: Placed, next: Placed) => boolean) =>
    bands.filter((band, index) => index > 0 && isEnd(endOf(index - 1), band.items[0]))
  const sure = behind((line, next) => leavesRoom(line, next, box[2]))
  const possible = [...setOff, ...sure, ...behind((line) => SENTENCE_END.test(textOf(line)))]
  return { setOff: new Set(itemsOf(setOff)), sure: new Set(itemsOf(sure)), possible: new Set(itemsOf(possible)) }
}

function areTranslations(columns: readonly Group[]): boolean {
  const [text, translation] = columns.map(shareOfUnspaced).sort((a, b) => b - a)
  return text >= UNSPACED.least && translation <= UNSPACED.most
}

const isIn = (column: Group, { box }: Placed) => box[0] < column.box[2] && box[2] > column.box[0]

const has = (column: Group) => (band: Group) => band.items.some((item) => isIn(column, item))

/** What of some bands stands in each column. */
const sidesOf = (bands: readonly Group[], columns: readonly Group[]) =>
  columns.map((column): Group => ({ ...column, items: itemsOf(bands).filter((item) => isIn(column, item)) }))

/** How many of the bands belong to the last row. A paragraph that the shorter side has no counterpart for stands below it. */
function countOwnBands(row: readonly Group[], columns: readonly Group[], starts: ReadonlySet<Placed>): number {
  const countStarts = (column: Group, end: number) => {
    const items = itemsOf(row.slice(0, end)).filter((item) => isIn(column, item))
    return items.slice(1).filter((item) => starts.has(item)).length
  }
  const [shorter, longer] = sortBy(columns, (column) => row.findLastIndex(has(column)))
  const sharedEnd = row.findLastIndex(has(shorter)) + 1
  const most = countStarts(shorter, sharedEnd)
  const end = row.findIndex((_, index) => index >= sharedEnd && countStarts(longer, index + 1) > most)
  return end < 0 ? row.length : end
}

/**
 * A text and its translation stand side by side, each paragraph at the height of its counterpart. Their lines look like
 * columns that are read one after the other, but are the rows of a table: the cells of each. Undefined for other columns.
 * The table takes the bands from `start` to `end`; a paragraph above or below it has no counterpart.
 */
export function findTranslatedRows(bands: readonly Group[], columns: readonly Group[], em: number) {
  const start = bands.findIndex((band) => columns.every((column) => has(column)(band)))
  const last = Math.min(...columns.map((column) => bands.findLastIndex(has(column))))
  if (columns.length !== 2 || start < 0 || !areTranslations(sidesOf(bands.slice(start, last + 1), columns))) {
    return undefined
  }
  const sides = sidesOf(bands.slice(start), columns)
  const starts = sides.map((side) => findStarts(side, em))
  const rows = splitBefore(bands.slice(start), ({ items }) => {
    const [a, b] = sides.map((side) => items.find((item) => isIn(side, item)))
    if (!a || !b || Math.abs(a.box[1] - b.box[1]) > SAME_TOP * em) return false
    const [left, right] = starts
    if (left.sure.has(a) && right.sure.has(b)) return true
    return left.possible.has(a) && right.possible.has(b) && (left.setOff.has(a) || right.setOff.has(b))
  })
  const inner = new Set(starts.flatMap(({ sure, setOff }) => [...sure, ...setOff]))
  const lastRow = rows[rows.length - 1]
  lastRow.length = countOwnBands(lastRow, columns, inner)
  // one row may be the rest of a table, but not of more paragraphs than one on either side
  const isOneText = ({ items }: Group) => items.slice(1).every((item) => !inner.has(item))
  if (rows.length < 2 && !sidesOf(lastRow, columns).every(isOneText)) return undefined

  const cells = rows.map(joinGroups).map(({ items, box: [, top, , bottom] }) =>
    columns.map(
      (column): Group => ({
        items: items.filter((item) => isIn(column, item)),
        box: [column.box[0], top, column.box[2], bottom],
      }),
    ),
  )
  return { cells, start, end: start + rows.flat().length }
}
