import { boxAround } from '@platform/pdf-engine/layout/boxes'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { groupBy } from 'lodash-es'
import type { Passage, Table } from '../../documents/Passage'
import { spanTokens } from '../../documents/Span'
import { keyOf, type Token } from '../../documents/Token'
import type { ChangedPair } from '../comparePassages'
import { areAligned, type Place, sideTo } from './Place'
import { type PlacedWord, placeWords } from './placeWords'

interface Entry extends Place {
  words: PlacedWord[]
}

/** The cells of a row that have a text. */
const entriesOf = (row: readonly Passage[]): Entry[] =>
  splitBefore(placeWords(row), (word, [first]) => word.text !== first.text).map((words) => ({
    ...words[0],
    box: boxAround(words),
    words,
  }))

const textOf = (tokens: readonly Token[]) => tokens.map(keyOf).join(' ')

const editsOf = ({ changes }: ChangedPair) => changes.flatMap((change) => change.edits)

/** The texts that have left a cell of one row and come to one of another, or of the same, with these cells. */
function findMoves(row: ChangedPair, other: ChangedPair) {
  const added = editsOf(other).map((edit) => spanTokens(edit.right))
  const [from, to] = [entriesOf(row.left), entriesOf(other.right)]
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
  const kept = unchanged.flatMap(({ left, right }) => {
    const [from, to] = [entriesOf(left), entriesOf(right)]
    return from.length === to.length ? from.map((entry, column) => ({ left: entry, right: to[column] })) : []
  })
  const isAmong = (cell: Place, entry: Place) => sideTo(cell, entry) === 0 && areAligned(cell, entry)
  return moves.flat().flatMap(({ left, right, tokens }) => {
    const hasLeft = kept.some((entry) => isAmong(left, entry.left) && sideTo(right, entry.right) !== 0)
    const hasCome = kept.some((entry) => isAmong(right, entry.right) && sideTo(left, entry.left) !== 0)
    return hasLeft && hasCome ? tokens : []
  })
}

/**
 * The words that went over to another cell of their row, in tables of which most rows read the same cell by cell: then both
 * documents were read with the same columns.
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
