import { boxAround } from '@platform/pdf-engine/layout/boxes'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { groupBy } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import type { Table } from '../../documents/Passage'
import { spanTokens } from '../../documents/Span'
import { keyOf, type Token } from '../../documents/Token'
import type { ChangedPair } from '../comparePassages'
import { SIDES } from './findSharedCells'
import { areAligned, type Place, sideTo } from './Place'
import { type PlacedWord, placeWords } from './placeWords'

interface Entry extends Place {
  words: PlacedWord[]
  /** Which cell of its row it is, where neither document's cells were guessed. */
  column?: number
}

/** Whether lines draw the cells of both documents, or the file states them. */
const hasCells = ({ left, right }: ChangedPair) =>
  [...left, ...right].every(({ table }) => table?.isGrid || table?.node !== undefined)

/** The cells of a row that have a text. */
function entriesOf(pair: ChangedPair, side: Side): Entry[] {
  const row = pair[side]
  const cells = hasCells(pair) ? row.flatMap(({ cells = [] }) => [...cells.entries()]) : []
  const columns = new Map<PlacedWord['text'], number>(cells.map(([column, cell]) => [cell, column]))
  return splitBefore(placeWords(row), (word, [first]) => word.text !== first.text).map((words) => ({
    ...words[0],
    box: boxAround(words),
    words,
    column: columns.get(words[0].text),
  }))
}

/** Whether an entry stands in the column of another one. Undefined where it only overlaps that. */
function isAmong(entry: Entry, other: Entry): boolean | undefined {
  if (entry.column !== undefined && other.column !== undefined) return entry.column === other.column
  if (sideTo(entry, other) !== 0) return false
  return areAligned(entry, other) || undefined
}

const textOf = (tokens: readonly Token[]) => tokens.map(keyOf).join(' ')

const editsOf = ({ changes }: ChangedPair) => changes.flatMap((change) => change.edits)

/** The texts that have left a cell of one row and come to one of another, or of the same, with these cells. */
function findMoves(row: ChangedPair, other: ChangedPair) {
  const added = editsOf(other).map((edit) => spanTokens(edit.right))
  const [from, to] = [entriesOf(row, 'left'), entriesOf(other, 'right')]
  const entryOf = (entries: readonly Entry[], [first]: readonly Token[]) =>
    entries.find(({ words }) => words.some(({ token }) => token === first))
  return editsOf(row).flatMap((edit) => {
    const removed = spanTokens(edit.left)
    const at = added.findIndex((tokens) => tokens.length > 0 && textOf(tokens) === textOf(removed))
    if (at < 0) return []
    const [tokens] = added.splice(at, 1)
    const [own, other] = [entryOf(from, removed), entryOf(to, tokens)]
    return own && other ? [{ left: own, right: other, tokens: [...removed, ...tokens] }] : []
  })
}

/** What went over to another column of a table, as the rows tell that have an entry there in both documents. */
function findInTable(rows: readonly ChangedPair[]): Token[] {
  // behind the last cell of a row the first one of the next was written
  const moves = rows
    .map((row, at) => rows.slice(Math.max(0, at - 1), at + 2).flatMap((other) => findMoves(row, other)))
    .filter(({ length }) => length > 0)
  const unchanged = rows.filter(({ changes }) => changes.length === 0)
  // where more goes over than stays, the columns were guessed apart
  if (moves.length === 0 || moves.length > unchanged.length) return []
  const kept = unchanged.flatMap((row) => {
    const [from, to] = SIDES.map((side) => entriesOf(row, side))
    return from.length === to.length ? from.map((entry, column) => ({ left: entry, right: to[column] })) : []
  })
  return moves.flat().flatMap(({ left, right, tokens }) => {
    const hasLeft = kept.some((entry) => isAmong(left, entry.left) && isAmong(right, entry.right) === false)
    const hasCome = kept.some((entry) => isAmong(right, entry.right) && isAmong(left, entry.left) === false)
    return hasLeft && hasCome ? tokens : []
  })
}

/**
 * The words that went over to another column, in their row or in the next one, in tables of which most rows read the same cell
 * by cell: then both documents were read with the same columns.
 */
export function findChangedColumns(pairs: readonly ChangedPair[]): Set<Token> {
  const numbers = new Map<Table, number>()
  const numberOf = (table: Table) => {
    const number = numbers.get(table) ?? numbers.size
    numbers.set(table, number)
    return number
  }
  const tables = groupBy(pairs, ({ left: [{ table: a } = {}], right: [{ table: b } = {}] }) =>
    a && b ? `${numberOf(a)} ${numberOf(b)}` : '',
  )
  return new Set(Object.entries(tables).flatMap(([numbers, rows]) => (numbers ? findInTable(rows) : [])))
}
