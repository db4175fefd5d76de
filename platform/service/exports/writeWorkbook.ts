import { writeFile } from 'node:fs/promises'
import { type TextSheet, writeSheets } from './writeSheets'

/** A spreadsheet program refuses a longer cell. */
const MAX_CELL_LENGTH = 32_767

// not lodash's `truncate`: loading that library would double the time of a small export, which starts a process
const shorten = (text: string) => (text.length > MAX_CELL_LENGTH ? `${text.slice(0, MAX_CELL_LENGTH - 1)}…` : text)

export type Row = (string | number | null | undefined)[]

export interface Table {
  sheet?: string
  /** `width` is in characters; `format` is that of the column's numbers. */
  columns: { title: string; width: number; format?: string }[]
  rows: Row[]
}

/** A table's columns, from their widths by their titles. */
export const columnsOf = (widths: Record<string, number>) =>
  Object.entries(widths).map(([title, width]) => ({ title, width }))

function toSheet({ sheet, columns, rows }: Table): TextSheet {
  function toCell(value: Row[number], column: number) {
    if (typeof value === 'number') return { value, format: columns[column].format }
    return value ? { value: shorten(value), wrap: true } : null
  }
  const hasNumbers = (column: number) => rows.some((row) => typeof row[column] === 'number')
  const head = columns.map(({ title }, column) => ({
    value: title,
    fontWeight: 'bold' as const,
    wrap: true,
    // numbers stand at the right edge, where they would seem to belong to the next column's title
    align: hasNumbers(column) ? ('right' as const) : undefined,
  }))
  return {
    sheet,
    columns: columns.map(({ width }) => ({ width })),
    data: [head, ...rows.map((row) => row.map(toCell))],
  }
}

/** Writes an exported workbook: a sheet for each table, below a head of its columns' titles. */
export async function writeWorkbook(path: string, ...tables: Table[]): Promise<void> {
  await writeFile(path, await writeSheets(tables.map(toSheet)))
}
