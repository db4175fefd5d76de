import { boxAround, centerX, centerY } from './boxes'
import type { Stroke } from './joinRules'
import { firstWordWidth } from './splitParagraphs'
import { cutIntoBands, cutIntoStrips, type Group, itemsOf, joinGroups, type Spacing, splitBefore } from './whiteSpace'

// In em.
/** A gap that exceeds the tightest one by more than this parts two rows. Above a full band, less is enough. */
const ROW_GAP_EXCESS = 0.25
const FULL_BAND_GAP_EXCESS = 0.12
/** Any wider gap does too. */
const MAX_GAP_IN_CELL = 1
/** The first lines of two cells of one row stand at one height. */
const SAME_TOP = 0.2

/** The cells of a column that begins at one place. */
const SAME_EDGE = 0.1
/** Between the text of a full cell and the next column. */
const CELL_PADDING = 2
const WORD_SPACE = 0.3

/** The share of the columns that a full band fills, and the fewest columns in which that says anything. */
const FULL_BAND = 0.75
const MIN_COLUMNS_OF_FULL_BAND = 4
/** The share of a table's width that a line between two rows spans. An underline does not. */
const ROW_LINE = 0.9
/** Rows that are set off from each other have, on average, no more lines than this in their first cell. */
const MAX_LINES_OF_FIRST_CELL = 2.5

/** For each band, whether a line across all of them parts it from the band above. */
export function findRowLines(bands: readonly Group[], level: readonly Stroke[]): boolean[] {
  const [left, , right] = boxAround(bands)
  const across = level.filter(({ from, to }) => Math.min(to, right) - Math.max(from, left) >= ROW_LINE * (right - left))
  return bands.map(
    ({ box }, index) => index > 0 && across.some(({ at }) => at > centerY(bands[index - 1].box) && at < centerY(box)),
  )
}

const gapsAbove = (bands: readonly Group[]) =>
  bands.map(({ box }, index) => (index > 0 ? box[1] - bands[index - 1].box[3] : Infinity))

/** The bands that are filled in most of many columns. Long cells go on alone. */
function findFullBands(bands: readonly Group[], columns: readonly Group[]): Set<Group> {
  if (columns.length < MIN_COLUMNS_OF_FULL_BAND) return new Set()
  const isFilled = (column: Group, { items }: Group) =>
    items.some(({ box }) => box[0] < column.box[2] && box[2] > column.box[0])
  const counts = bands.map((band) => columns.filter((column) => isFilled(column, band)).length)
  const least = FULL_BAND * Math.max(...counts)
  return new Set(bands.filter((_, index) => counts[index] >= least))
}

/**
 * The bands with text in the first column alone that is no cell's second line: it would have had room behind the line
 * above. The column is as wide as its longest line, and reaches up to the next one where all cells of that begin at one
 * place; what stands beside the line above may leave less room.
 */
function findUnbroken(bands: readonly Group[], [first, next]: readonly Group[], em: number): Group[] {
  const isFlush = next?.items.every(({ box }) => box[0] - next.box[0] < SAME_EDGE * em)
  const end = isFlush ? Math.max(first.box[2], next.box[0] - CELL_PADDING * em) : first.box[2]
  return bands.filter(({ items, box }, index) => {
    const above = bands[index - 1]?.items.findLast((item) => item.box[0] <= first.box[2])
    if (!above || box[2] > first.box[2]) return false
    const beside = bands[index - 1].items.flatMap((item) => (item.box[0] > above.box[2] ? item.box[0] : []))
    return above.box[2] + firstWordWidth(items[0]) + WORD_SPACE * em < Math.min(end, ...beside)
  })
}

/** The bands of some columns, row by row. `isSure` where lines or white space tell the rows throughout. */
function partRows(bands: readonly Group[], level: readonly Stroke[], spacing: Spacing) {
  const { em } = spacing
  const columns = cutIntoStrips(itemsOf(bands), spacing)
  const firstColumnEnd = columns[0].box[2]
  const filled = bands.filter(({ box }) => box[0] <= firstColumnEnd && box[2] > firstColumnEnd)
  const hasLine = findRowLines(bands, level)
  const belowLine = bands.filter((_, index) => index === 0 || hasLine[index])
  // between the lines of one column, since those of two may overlap
  const leading = Math.min(...columns.flatMap(({ items }) => gapsAbove(cutIntoBands(items))))
  const gaps = gapsAbove(bands)
  const full = findFullBands(bands, columns)
  const setOff = bands.filter((band, index) => {
    const excess = full.has(band) ? FULL_BAND_GAP_EXCESS : ROW_GAP_EXCESS
    return hasLine[index] || gaps[index] > Math.min(leading + excess * em, MAX_GAP_IN_CELL * em)
  })

  // The surest sign that the table uses throughout. Where its rows stand as close as lines do, a row begins with text
  // in the first column and beside it, or in most of many columns.
  const isUsed = (starts: Group[]) => starts.length > 2 && starts.length * MAX_LINES_OF_FIRST_CELL >= filled.length
  const used = [belowLine, setOff].find(isUsed)
  const starts = new Set(used ?? [...setOff, ...filled, ...full, ...findUnbroken(bands, columns, em)])
  return { rows: splitBefore(bands, (band) => starts.has(band)), isSure: used !== undefined }
}

/** Adds to the rows the cells of a column that are merged over several of them, each to the row in which it begins. */
function dealOut(column: Group, rows: readonly Group[], level: readonly Stroke[], em: number) {
  const bands = cutIntoBands(column.items)
  const isApart = (band: Group, above: Group) => band.box[1] - above.box[3] > MAX_GAP_IN_CELL * em
  const lines = level.filter(({ from, to }) => from < centerX(column.box) && to > centerX(column.box))
  const lineAbove = ({ box }: Group) => lines.findLast(({ at }) => at < centerY(box))
  const between = splitBefore(bands, (band, [first]) => lineAbove(band) !== lineAbove(first))
  // lines that part other cells too may leave out those of this column
  if (between.every((cell) => cell.every((band, index) => index === 0 || !isApart(band, cell[index - 1])))) {
    for (const cell of between) {
      const top = lineAbove(cell[0])?.at ?? -Infinity
      const row = rows.find(({ box }) => centerY(box) > top) ?? rows[rows.length - 1]
      row.items.push(...itemsOf(cell))
    }
    return
  }
  const rowBeside = ({ box }: Group) => rows.find((row) => Math.abs(row.box[1] - box[1]) < SAME_TOP * em)
  const cells = splitBefore(bands, (band, sofar) => Boolean(rowBeside(band)) || isApart(band, sofar[sofar.length - 1]))
  for (const cell of cells.map(joinGroups)) {
    const distance = ({ box }: Group) => Math.abs(centerY(box) - centerY(cell.box))
    const nearest = rows.reduce((best, row) => (distance(row) < distance(best) ? row : best))
    ;(rowBeside(cell) ?? nearest).items.push(...cell.items)
  }
}

/**
 * The last rows may have text in the first column alone. They are entries of the table where they follow as close as its
 * other rows and are no wider; else they belong to the text below it.
 */
function countOwnRows(rows: readonly Group[][], firstColumnEnd: number, em: number): number {
  const reachesOn = (row: Group[]) => boxAround(row)[2] > firstColumnEnd
  const sure = rows.findLastIndex(reachesOn) + 1
  const bands = rows.slice(0, sure).flat()
  const gap = Math.max(...gapsAbove(bands).slice(1)) + SAME_TOP * em
  const end = Math.max(...itemsOf(bands).flatMap(({ box }) => (box[0] <= firstColumnEnd ? box[2] : [])))
  const next = gapsAbove(rows.map(joinGroups)).findIndex(
    (own, index) => index >= sure && (own > gap || boxAround(rows[index])[2] > end),
  )
  return next < 0 ? rows.length : next
}

/** The rows of a table without a grid, and how many of the bands they take. `isSure` as above. */
export function findSpacedRows(bands: readonly Group[], level: readonly Stroke[], spacing: Spacing) {
  const firstColumnEnd = cutIntoStrips(itemsOf(bands), spacing)[0].box[2]
  let { rows, isSure } = partRows(bands, level, spacing)
  rows.length = countOwnRows(rows, firstColumnEnd, spacing.em)
  const count = rows.flat().length

  // The cells of a column may be merged over several rows, which then only show in the columns beside it.
  let columns = cutIntoStrips(itemsOf(rows.flat()), spacing)
  const merged: Group[] = []
  while (columns.length > 2) {
    const usualCount = itemsOf(columns).length / columns.length
    const [best] = columns
      .filter(({ items }) => items.length < usualCount)
      .map((column) => {
        const others = columns.filter((other) => other !== column)
        return { column, others, ...partRows(cutIntoBands(itemsOf(others)), level, spacing) }
      })
      .filter((without) => without.isSure && without.rows.length > rows.length)
      .sort((a, b) => b.rows.length - a.rows.length)
    if (!best) break
    merged.push(best.column)
    columns = best.others
    rows = best.rows
    isSure = true
  }
  const joined = rows.map(joinGroups)
  for (const column of merged) dealOut(column, joined, level, spacing.em)
  return { rows: joined, count, isSure }
}
