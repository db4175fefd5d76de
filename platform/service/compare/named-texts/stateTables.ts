import { compact, isEqual, some, sumBy, uniq } from 'lodash-es'
import type { StatedTables } from '../../documents/pdf/countRepeatedRows'
import type { CellPiece } from '../../documents/pdf/piecesOf'
import type { ReadDocument } from '../../documents/ReadDocument'
import { isPicture, textOf } from '../../documents/Token'
import { wordingOf, wordingOfLine } from './wordingOf'

const wordingOfRow = (row: readonly CellPiece[]) =>
  row.flatMap(({ lines }) => lines.map(({ line }) => wordingOfLine(line))).join('')

/** What a Word document tells of its tables, for a print of it: how each begins, and which rows the pages repeat. */
export function stateTables({ body }: ReadDocument): StatedTables {
  const tables = uniq(compact(body.map(({ table }) => table))).map(({ rows }) => ({
    wordings: rows.map(({ tokens }) => wordingOf(textOf(tokens.filter((token) => !isPicture(token))))),
    heads: sumBy(rows, ({ isRepeated }) => Number(isRepeated ?? false)),
  }))
  const heads = new Set(tables.flatMap((table) => table.wordings.slice(0, table.heads)))
  /** Where a table states its head, no page repeats another row. */
  const entries = new Set(tables.flatMap((table) => (table.heads > 0 ? table.wordings.slice(table.heads) : [])))
  /** The head of each table with its first entry. Several tables may have the same head. */
  const starts = tables.map((table) => table.wordings.slice(0, Math.max(table.heads, 1) + 1)).filter(some)
  const longest = Math.max(...starts.map(({ length }) => length))

  return {
    hasBegun(...parts) {
      const [own, before] = parts.map((rows) => rows.slice(0, longest).map(wordingOfRow))
      return starts.some(
        (start) => isEqual(start, own.slice(0, start.length)) && !isEqual(start, before.slice(0, start.length)),
      )
    },
    isHead(row) {
      const wording = wordingOfRow(row)
      return heads.has(wording) || (entries.has(wording) ? false : undefined)
    },
  }
}
