import { boxAround, holdsCenter } from './boxes'
import type { FindCell } from './ColumnedText'
import { type ColumnSet, findColumnSet } from './findColumnSet'
import { fillGrid, findGrids } from './findGrids'
import { findListColumns } from './findListColumns'
import { findNarrowGutters } from './findNarrowGutters'
import { findOpenTable } from './findOpenTable'
import { findSections } from './findSections'
import { findRowLines } from './findSpacedRows'
import { findTranslatedRows } from './findTranslatedRows'
import { findUndrawnRows } from './findUndrawnRows'
import { isRunningText } from './isRunningText'
import { isNumbering, joinNumberings } from './joinNumberings'
import { joinRules, type Stroke } from './joinRules'
import type { Box } from './PageLayout'
import { partDigitBoxes } from './partDigitBoxes'
import {
  cutIntoBands,
  cutIntoLanes,
  type Group,
  itemsOf,
  joinGroups,
  type Part,
  type Placed,
  type Spacing,
  sortByRows,
  splitBefore,
  type Table,
  usualSize,
} from './whiteSpace'

/** So many lines across all columns part the rows of a table, however wide its cells are. */
const MIN_ROW_LINES = 2

/** What is known of a page beside its text. */
interface Sheet {
  level: readonly Stroke[]
  columnStarts: readonly number[]
  findCell?: FindCell
}

/** What a column set is read as. */
interface Reading {
  isTable: boolean
  /** The parts, and how many bands of the column set they take. */
  read: (columnSet: ColumnSet) => { parts: Part[]; count: number } | undefined
}

/**
 * The flows and tables of a page. Drawn grids come first; the rest is cut, again and again, along the white space.
 * Columns of running text are read one after the other, tables row by row. Everything is in the reading frame.
 */
export function readingOrder(
  lines: readonly Placed[],
  rules: readonly Box[],
  columnStarts: readonly number[],
  findCell?: FindCell,
): Part[] {
  const { boxes, others } = partDigitBoxes(rules)
  const strokes = joinRules(others)
  const read = (items: readonly Placed[]) =>
    cut(joinNumberings(items), { level: strokes.level, columnStarts, findCell })
  let items = lines
  for (const grid of findGrids(strokes, boxes.map(joinRules))) {
    const rows = fillGrid(grid, items)
    const filled = rows.flat().flatMap((cell) => (cell?.items.length ? [{ ...cell, box: boxAround(cell.items) }] : []))
    // a frame around the page, with a line between its columns, makes no table
    const isFrame = rows.length === 1 && filled.length > 1 && isRunningText(filled, usualSize(itemsOf(filled)))
    if (filled.length === 0 || isFrame) continue
    const undrawn = findUndrawnRows(grid, filled)
    const table = undrawn ? toTable(undrawn, false, read) : { ...toTable(rows, true, read), isGrid: true }
    items = [...items.filter(({ box }) => !holdsCenter(grid.box, box)), { ...filled[0].items[0], box: grid.box, table }]
  }
  return read(items)
}

function toTable(rows: (Group | undefined)[][], isRuled: boolean, read: (items: Placed[]) => Part[]): Table {
  return {
    box: boxAround(rows.flat().filter((cell) => cell !== undefined)),
    isRuled,
    rows: rows.map((row) => row.map((cell) => cell && { box: cell.box, parts: read(cell.items) })),
  }
}

/** Columns are looked for first: a gap in one line of a column must not begin a table across the gutter. */
function cut(items: readonly Placed[], sheet: Sheet): Part[] {
  if (items.length < 2) return items.map((item) => item.table ?? [item])
  const bands = cutIntoBands(items)
  const em = usualSize(items)
  const spacing = { em, narrow: findNarrowGutters(bands, em, sheet.columnStarts) }
  return findSections(bands, spacing).flatMap((section) =>
    readColumnSets(section, spacing, asColumns(sheet), (between) =>
      readColumnSets(between, spacing, asTable(sheet), asFlows),
    ),
  )
}

function readColumnSets(
  bands: Group[],
  spacing: Spacing,
  reading: Reading,
  readRest: (rest: Group[]) => Part[],
): Part[] {
  const parts: Part[] = []
  let done = 0
  for (let index = 0; index < bands.length; index++) {
    const columnSet = findColumnSet(bands, index, spacing, { earliest: done, isTable: reading.isTable })
    if (!columnSet) continue
    const read = reading.read(columnSet)
    if (read) {
      parts.push(...readRest(bands.slice(done, columnSet.start)), ...read.parts)
      done = columnSet.start + read.count
    }
    index = (read ? done : columnSet.end) - 1
  }
  return [...parts, ...readRest(bands.slice(done))]
}

function asFlows(bands: Group[]): Part[] {
  const pieces = splitBefore(sortByRows(itemsOf(bands)), (item, [first]) => Boolean(item.table ?? first.table))
  return pieces.map((piece) => piece[0].table ?? piece)
}

/** A lane of numbers hangs before the lane to its right. */
function withNumbersJoined(lanes: Group[]): Group[] {
  const isNumbers = ({ items }: Group) => items.filter(isNumbering).length > items.length / 2
  return splitBefore(lanes, (_, before) => before.length > 1 || !isNumbers(before[0])).map(joinGroups)
}

/** When the texts of a band were written. What stands for a picture was not. */
const turnsOf = ({ items }: Group) => items.flatMap(({ line }) => line.chars[0].turn ?? [])

/**
 * Whether most of what stands side by side is in the cells of a table, however wide these are: another document tells,
 * and the text was written row by row. Columns of text that say the same are written one after the other.
 */
function hasCells(bands: readonly Group[], findCell: FindCell): boolean {
  const rows = bands.filter(({ items }) => items.length > 1)
  const isWrittenBelow = (row: Group, above?: Group) =>
    !above || Math.min(...turnsOf(row)) > Math.max(...turnsOf(above))
  const begun = rows.filter(
    (row, index) => row.items.some(({ line }) => findCell([line])) && isWrittenBelow(row, rows[index - 1]),
  )
  return begun.length > rows.length / 2
}

function findColumns(bands: Group[], { level, columnStarts, findCell }: Sheet, spacing: Spacing): Group[] {
  const { em } = spacing
  const lanes = cutIntoLanes(itemsOf(bands), spacing)
  // boxes for digits stand in the line of a form
  if (itemsOf(bands).some(({ table }) => table && table.rows.length > 1)) return lanes
  if (findRowLines(bands, level).filter(Boolean).length >= MIN_ROW_LINES) return []
  if (findCell && hasCells(bands, findCell)) return []
  const columns = withNumbersJoined(lanes)
  if (isRunningText(columns, em)) return columns
  return splitBefore(lanes, ({ box }) => columnStarts.some((x) => Math.abs(x - box[0]) < em)).map(joinGroups)
}

const asColumns = (sheet: Sheet): Reading => ({
  isTable: false,
  read({ bands, spacing }) {
    const columns = findColumns(bands, sheet, spacing)
    if (columns.length < 2) return undefined
    const table = findTranslatedRows(bands, columns, spacing.em)
    if (table) {
      const above = cut(itemsOf(bands.slice(0, table.start)), sheet)
      return { count: table.end, parts: [...above, toTable(table.cells, false, (items) => [sortByRows(items)])] }
    }
    return { count: bands.length, parts: columns.flatMap(({ items }) => cut(joinNumberings(items), sheet)) }
  },
})

const asTable = (sheet: Sheet): Reading => ({
  isTable: true,
  read({ bands, spacing }) {
    const table = findOpenTable(bands, sheet.level, spacing.em, sheet.findCell)
    if (!table) return undefined
    const { cells, isRuled, count } = table
    // the columns of tiny text may be too close to be told apart
    if (cells.flat().filter((cell) => cell?.items.length).length < 2) return undefined
    const columns = isRuled ? [] : findListColumns(cells, spacing.em)
    if (columns.length > 0) return { count, parts: columns.flatMap((items) => cut(items, sheet)) }
    return { count, parts: [toTable(cells, isRuled, (items) => cut(items, sheet))] }
  },
})
