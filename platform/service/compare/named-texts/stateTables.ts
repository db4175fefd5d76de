import { compact, countBy, isEqual, partition, sortedIndex, sumBy, uniq } from 'lodash-es'
import type { StatedTables } from '../../documents/pdf/countRepeatedRows'
import type { CellPiece } from '../../documents/pdf/piecesOf'
import type { ReadDocument } from '../../documents/ReadDocument'
import { isPicture, type Token, textOf } from '../../documents/Token'
import { wordingOf, wordingOfLine } from './wordingOf'

const wordingOfCell = ({ lines }: CellPiece) => lines.map(({ line }) => wordingOfLine(line)).join('')
/** Without signs: a print holds those of a symbol font as other characters. */
const withoutSigns = (wording: string) => wording.replace(/[^\p{L}\p{N}]/gu, '')
const wordingOfRow = (row: readonly CellPiece[]) => withoutSigns(row.map(wordingOfCell).join(''))
const wordingOfTokens = (tokens: readonly Token[]) => wordingOf(textOf(tokens.filter((token) => !isPicture(token))))

/** What a Word document tells of its tables, for a print of it: how each begins, and which rows the pages repeat. */
export function stateTables({ body }: ReadDocument): StatedTables {
  const tables = uniq(compact(body.map(({ table }) => table))).map(({ rows }) => ({
    wordings: rows.map(({ tokens }) => withoutSigns(wordingOfTokens(tokens))),
    heads: sumBy(rows, ({ isRepeated }) => Number(isRepeated ?? false)),
  }))
  const heads = new Set(tables.flatMap((table) => table.wordings.slice(0, table.heads)))
  /** Where a table states its head, no page repeats another row. In others, a row that stands there twice is no head. */
  const entries = new Set(
    tables.flatMap(({ heads, wordings }) => {
      if (heads > 0) return wordings.slice(heads)
      const counts = countBy(wordings)
      return wordings.filter((wording) => counts[wording] > 1)
    }),
  )
  /** A print may have the items of a list in rows. */
  const [rows, paragraphs] = partition(body, 'table').map(
    (passages) => new Set(passages.map(({ tokens }) => withoutSigns(wordingOfTokens(tokens)))),
  )
  /** The head of each table with its first entry. Several tables may have the same head. */
  const starts = tables
    .map((table) => table.wordings.slice(0, Math.max(table.heads, 1) + 1))
    .filter((start) => start.some(Boolean))
  const longest = Math.max(...starts.map(({ length }) => length))
  const cells = new Set(body.flatMap((row) => row.cells?.map(({ tokens }) => wordingOfTokens(tokens)) ?? []))
  const sorted = [...cells].sort()

  /** Whether a table begins with these rows. Each line of an entry may pass for a row. */
  const areStart = (start: readonly string[], own: readonly string[]) =>
    start.every((wording, row) => (row > 0 && own[row] ? wording.startsWith(own[row]) : wording === own[row]))

  return {
    hasBegun(...parts) {
      const [own, before] = parts.map((rows) => rows.slice(0, longest).map(wordingOfRow))
      return starts.some((start) => areStart(start, own) && !isEqual(start, before.slice(0, start.length)))
    },
    isHead(row) {
      const wording = wordingOfRow(row)
      const isEntry = entries.has(wording) || (paragraphs.has(wording) && !rows.has(wording))
      return heads.has(wording) || (isEntry ? false : undefined)
    },
    isRow: (row) => rows.has(wordingOfRow(row)),
    findCell(lines) {
      const wording = lines.map(wordingOfLine).join('')
      if (wording && cells.has(wording)) return 'whole'
      return wording && sorted[sortedIndex(sorted, wording)]?.startsWith(wording) ? 'beginning' : undefined
    },
    isOneText(upper, lower) {
      const halves = [upper, lower].map(wordingOfCell)
      const text = halves.join('')
      // two amounts may happen to make a third, but a date that ends with a hyphen goes on
      const mayBeOne = /\d-$/.test(halves[0]) || (/\p{L}/u.test(text) && !halves.some((half) => cells.has(half)))
      return mayBeOne && [...cells].some((cell) => withoutSigns(cell).startsWith(withoutSigns(text)))
    },
  }
}
