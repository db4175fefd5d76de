import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { range } from 'lodash-es'
import { type Cell, type Passage, tokensOf } from '../../documents/Passage'
import { type Token, textOf } from '../../documents/Token'

const STARTS_WITH_NUMBER = /^[^\p{L}]*\d/u

/** What stands in one row of one newspaper column: a name, or an article and its price. */
export interface Entry {
  row: number
  cells: Cell[]
  tokens: Token[]
}

/** Rows as newspaper columns that are made alike: the entries of each, from the top down. */
export interface Division {
  columns: Entry[][]
  /** Whether the entries name what their numbers belong to: articles and prices. */
  isPriced: boolean
}

/** Rows that may as well be newspaper columns, and the ways to part them. */
export interface List {
  rows: Passage[]
  divisions: Division[]
}

const isFilled = ({ tokens }: Cell) => tokens.length > 0
const isOneLine = ({ tokens }: Cell) => tokens[0].chars[0].line === tokens[tokens.length - 1].chars[0].line
const pageOf = ({ tokens }: Passage) => tokens[0].chars[0].page

function startsWithNumbers(cells: Cell[]): boolean {
  const filled = cells.filter(isFilled)
  return filled.filter(({ tokens }) => STARTS_WITH_NUMBER.test(textOf(tokens))).length > filled.length / 2
}

function divide(rows: Passage[]): Division[] {
  const table = rows.map(({ cells = [] }) => cells)
  const filled = table.flat().filter(isFilled)
  // paragraphs that stand side by side are no list
  if (filled.filter(isOneLine).length <= filled.length / 2) return []
  const count = table[0].length
  const kinds = range(count).map((column) => startsWithNumbers(table.map((cells) => cells[column])))
  const sizes = range(1, count / 2 + 1).filter((size) => count % size === 0)
  const alike = sizes.filter((size) => kinds.every((kind, column) => kind === kinds[column % size]))
  const entriesAt = (start: number, end: number) =>
    table
      .map((cells, row) => ({ row, cells: cells.slice(start, end) }))
      .map((entry): Entry => ({ ...entry, tokens: tokensOf(entry.cells) }))
      .filter(({ tokens }) => tokens.length > 0)
  return alike.map((size) => ({
    isPriced: new Set(kinds).size > 1,
    columns: range(0, count, size).map((start) => entriesAt(start, start + size)),
  }))
}

/** The lists in tables that only white space makes such, page by page. */
export function findLists(body: Passage[]): List[] {
  const rows = body.filter(({ table }) => table?.isSpaced)
  return splitBefore(rows, (row, [first]) => row.table !== first.table || pageOf(row) !== pageOf(first))
    .map((own): List => ({ rows: own, divisions: divide(own) }))
    .filter(({ divisions }) => divisions.length > 0)
}
