import { chunk, range } from 'lodash-es'
import { centerY } from './boxes'
import { type Group, type Placed, textOf } from './whiteSpace'

const STARTS_WITH_NUMBER = /^[^\p{L}]*\d/u
/** In em: the prices of one row stand at one height. */
const SAME_HEIGHT = 0.2
/** So many of a table's prices have one beside them in the same row. */
const LEAST_LEVEL = 0.9

const areNumbers = (column: readonly Placed[]) =>
  column.filter((item) => STARTS_WITH_NUMBER.test(textOf(item))).length > column.length / 2

/** Whether the numbers in two columns stand side by side, as far as the shorter one goes. */
function areLevel(columns: readonly Placed[][], em: number): boolean {
  const [few, many] = [...columns].sort((a, b) => a.length - b.length)
  const isBeside = (height: number) => many.some(({ box }) => Math.abs(centerY(box) - height) < SAME_HEIGHT * em)
  return few.filter(({ box }) => isBeside(centerY(box))).length >= LEAST_LEVEL * few.length
}

/**
 * The newspaper columns of a price list, some of whose articles take two lines: its prices stand at other heights in each
 * column. None where they stand in rows, and it may as well be a table. `cells` are what it would have as one.
 */
export function findListColumns(cells: readonly (Group | undefined)[][], em: number): Placed[][] {
  const columns = cells[0].map((_, column) => cells.flatMap((row) => row[column]?.items ?? []))
  const kinds = columns.map(areNumbers)
  const size = range(2, columns.length / 2 + 1).find(
    (size) => columns.length % size === 0 && kinds.every((kind, index) => kind === kinds[index % size]),
  )
  if (!size || new Set(kinds).size < 2) return []
  const entries = chunk(columns, size)
  const priceAt = kinds.indexOf(true)
  const areRows = entries.slice(1).every((own, index) => areLevel([entries[index][priceAt], own[priceAt]], em))
  return areRows ? [] : entries.map((own) => own.flat())
}
