import type { Passage } from '../documents/Passage'
import { Refusal } from '../documents/Refusal'
import { writeSheets } from '../exports/writeSheets'
import { writtenText } from './writtenText'

/** In characters. */
const COLUMN_WIDTH = 24

/** Every table of a document on a sheet of its own. Cells stay text: "007" and "1-2" are no numbers or dates. */
export function toWorkbook(body: readonly Passage[], name: string): Promise<Buffer> {
  const tables = [...new Set(body.flatMap(({ table }) => table ?? []))]
  if (tables.length === 0) throw new Refusal(`“${name}”中没有找到表格`)
  const sheets = tables.map(({ rows }, index) => ({
    sheet: `表格${index + 1}`,
    columns: Array(rows.reduce((most, { cells = [] }) => Math.max(most, cells.length), 0)).fill({
      width: COLUMN_WIDTH,
    }),
    data: rows.map(({ cells = [] }) =>
      cells.map(({ tokens }) => ({ type: String, value: writtenText(tokens), wrap: true })),
    ),
  }))
  return writeSheets(sheets)
}
