import { centerX } from '@platform/pdf-engine/layout/boxes'
import type { FindCell } from '@platform/pdf-engine/layout/ColumnedText'
import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { sortBy } from 'lodash-es'
import type { CellPiece } from './piecesOf'
import { plainLineText } from './tokenizeLines'

type Row = readonly CellPiece[]

/** What a Word document says of the tables in its print. */
export interface StatedTables {
  /** Whether a table begins with these rows, rather than the one before going on. */
  hasBegun: (rows: readonly Row[], before: readonly Row[]) => boolean
  /** Whether each page repeats a row. Undefined where the document doesn't tell. */
  isHead: (row: Row) => boolean | undefined
  /** Whether a table has a row that says just this. */
  isRow: (row: Row) => boolean
  findCell: FindCell
  /** Whether a cell at the foot of a page and one at the top of the next have one text. */
  isOneText: (upper: CellPiece, lower: CellPiece) => boolean
}

/** What is known of the rows at the top of a page beside their text. */
export interface PageTop {
  /** How many of them stand at the top of each further page of the table. */
  constant: number
  stated?: StatedTables
}

/** A word or a picture in a table. */
interface Mark {
  text: string
  box: Box
}

/** In points. */
const ALIGNED = 1

/** Years, dates and the numbers of columns are none. */
const SUM_OF_MONEY =
  /(?<![\d.,])(?:\d{1,3}(?:[.,]\d{3})+(?:[.,]\d\d)?|\d+[.,]\d\d)(?![.,]?\d)|\p{Sc} ?\d|\d ?(?:\p{Sc}|[万亿]?[元圆])/u
/** Thousands may be parted in some numbers of a column only. */
const THOUSANDS = /\d{1,3}(?:[.,]\d{3})+(?!\d)/g
const YEAR = /\b(?:19|20)\d\d\b/g

/** Those of each row from the top, since details of a customer may have been read as a part of the first one. */
const marksOf = (rows: readonly Row[]): Mark[] =>
  rows.flatMap((row) => {
    const marks = row.flatMap(({ lines, pictures }) => [
      // two heads that stand close may have been read as one
      ...lines.flatMap(({ line }) =>
        plainLineText(line)
          .split(' ')
          .map((text) => ({ text, box: line.box })),
      ),
      ...pictures.map(({ hash = '', chars: [{ box }] }) => ({ text: hash, box })),
    ])
    return sortBy(marks, 'box.1')
  })

const textOf = (marks: readonly Mark[]) =>
  marks
    .map(({ text }) => text)
    .sort()
    .join('\t')

const textOfCell = (cell: CellPiece) => textOf(marksOf([[cell]]))

/** The rows of a table on the page where it begins. */
function firstPageOf(table: readonly Row[]): readonly Row[] {
  const pageOf = (row: Row) => row.find(({ frame }) => frame)?.frame?.page
  const end = table.findIndex((row) => pageOf(row) !== pageOf(table[0]))
  return end < 0 ? table : table.slice(0, end)
}

/** Where no lines part them, the rest of a row that the page cuts may have been read as a part of the repeated head above it. */
export function partFromHead(next: readonly Row[], head: Row): CellPiece[][] {
  const [first, ...others] = next.map((row) => [...row])
  const [own, known] = [marksOf([first]), marksOf([head])]
  if (own.length <= known.length || textOf(own.slice(0, known.length)) !== textOf(known)) return [first, ...others]
  const end = own[known.length].box[1]
  const [upper, lower] = [true, false].map((isAbove) =>
    first.map((cell) => ({
      ...cell,
      lines: cell.lines.filter(({ line }) => line.box[1] < end === isAbove),
      pictures: cell.pictures.filter(({ chars: [{ box }] }) => box[1] < end === isAbove),
    })),
  )
  return [upper, lower, ...others]
}

/** What the figures of a column have in common, such as "0.0" for amounts. A tick or a bullet is its own form; words have none. */
function formOf(cell: CellPiece): string {
  const text = textOfCell(cell)
  if (/^\p{L}$/u.test(text)) return text
  if (!/\d/.test(text) && /\p{L}/u.test(text)) return ''
  const figures = text.replace(THOUSANDS, '0').replace(YEAR, 'year')
  return figures.replace(/\d+/g, '0').replace(/\p{L}+/gu, 'a')
}

/** Whether whole numbers stand behind the first cell of a row, and rise from column to column as they may. */
function numbersRise([, ...columns]: Row, mayRiseBy: (step: number) => boolean): boolean {
  const numbers = columns.map(textOfCell).filter((text) => /\d/.test(text))
  const steps = numbers.slice(1).map((number, index) => Number(number) - Number(numbers[index]))
  return steps.length > 0 && numbers.every((number) => /^\d+$/.test(number)) && steps.every(mayRiseBy)
}

/** Whether a row numbers its columns, as a head does with days: 1, 2, 3. An entry may begin with its own number. */
const countsColumns = (row: Row) => numbersRise(row, (step) => step === 1)
/** Whether the columns of a row may be sizes or quantities: 10, 50, 100. The amounts of an entry seldom rise like these. */
const namesQuantities = (row: Row) => numbersRise(row, (step) => step > 0) && !/^\d/.test(textOfCell(row[0]))

/** Whether a row has in some column what most others have there: an amount above amounts, a tick above ticks. */
const hasFigures = (row: Row, others: readonly Row[]) =>
  !countsColumns(row) &&
  row.some((cell, column) => {
    const form = formOf(cell)
    const forms = others.map((other) => formOf(other[column])).filter(Boolean)
    return forms.filter((other) => other === form).length > forms.length / 2
  })

/** Whether a row has words above a column of numbers. */
const namesNumbers = (row: Row, below: readonly Row[]) =>
  row.some((cell, column) => {
    const entries = below.map((other) => textOfCell(other[column])).filter(Boolean)
    return /^\D+$/.test(textOfCell(cell)) && entries.length > 0 && entries.every((text) => /\d/.test(text))
  })

/** Whether most columns of a row are those of what stands above it. The first one begins at the margin in any table. */
function sharesColumns(row: readonly Mark[], above: readonly Mark[]): boolean {
  const areAligned = ({ box: a }: Mark, { box: b }: Mark) =>
    [a[0] - b[0], a[2] - b[2], centerX(a) - centerX(b)].some((distance) => Math.abs(distance) < ALIGNED)
  const [, ...columns] = sortBy(row, 'box.0')
  return columns.filter((mark) => above.some((other) => areAligned(mark, other))).length > columns.length / 2
}

/** Whether half of a row stands in its columns again, as the words of entries do. */
function comesBack(row: readonly Mark[], others: readonly Mark[]): boolean {
  const again = row.filter(({ text, box }) =>
    others.some((other) => other.text === text && other.box[0] < centerX(box) && other.box[2] > centerX(box)),
  )
  return again.length >= row.length / 2
}

/** Whether two rows have words, numbers and nothing in the same columns, as two entries do. */
const areAlike = (row: Row, other: Row) =>
  row.every((cell, column) => {
    const [text, otherText] = [cell, other[column]].map(textOfCell)
    return !text === !otherText && /\d/.test(text) === /\d/.test(otherText)
  })

/**
 * How many rows stand at the top of each of several pages. That a head does; an entry may happen to come back on one of them.
 * `head` is the first row of the table.
 */
export function countConstantRows(pages: readonly (readonly Row[])[], head: Row): number {
  if (pages.length < 2) return 0
  const [first, ...others] = pages.map((rows) => partFromHead(rows, head))
  const textOfRow = (row: Row | undefined) => row && textOf(marksOf([row]))
  const end = first.findIndex((row, index) => others.some((other) => textOfRow(other[index]) !== textOfRow(row)))
  return end < 0 ? first.length : end
}

/**
 * How many rows at the top of a page only repeat the head of the table that goes on there. The first entries may happen to be
 * there twice, too: what says something of the kind that other rows say is an entry.
 */
export function countRepeatedRows(table: readonly Row[], next: readonly Row[], { constant, stated }: PageTop): number {
  const firstPage = firstPageOf(table)
  const known = marksOf(firstPage)
  const isAt = (row: readonly Mark[], at: number) => textOf(row) === textOf(known.slice(at, at + row.length))
  let rowEnd = 0
  const rowEnds = new Set(firstPage.map((row) => (rowEnd += marksOf([row]).length)))
  /** A single word of a head is the rest of a cell that the page cuts: the head goes on beside it. */
  const endsRow = (at: number) => rowEnds.has(at) || known[at]?.box[1] >= known[at - 1]?.box[3]
  const head = marksOf([next[0]])
  const start = known.findIndex((_, at) => isAt(head, at))
  if (start < 0) return 0

  let end = start
  const firstEntry = next.findIndex((row, index) => {
    const own = marksOf([row])
    const isSame = isAt(own, end) && endsRow(end + own.length)
    end += own.length
    const below = next.slice(index + 1)
    const isHead = stated?.isHead(row)
    if (!isSame || isHead !== undefined) return !isSame || !isHead
    // each page of a tender may begin with the same work for another lot, and each month of a budget with the same rent
    const isConstant = index < constant && start === 0 && namesQuantities(row)
    if (!isConstant && hasFigures(row, [...firstPage, ...below])) return true
    // a head may have more rows
    if (index > 0) return below.some((other) => areAlike(row, other))
    if (isConstant) return false
    // a customer's details may have been read as rows above the head
    if (namesNumbers(row, below)) return sharesColumns(own, known.slice(0, start))
    // the first entry may have been read as a part of the head, with its amount
    return start > 0 || SUM_OF_MONEY.test(textOf(own)) || comesBack(own, [...known.slice(end), ...marksOf(below)])
  })
  return firstEntry < 0 ? next.length : firstEntry
}
