import writeExcelFile, { type CellObject, type Feature, type Image } from 'write-excel-file/node'
import { countLines } from './countLines'

/** In points. Programs set text without a size in 10 or 11. */
const LINE_HEIGHT = 16
/** In points. No spreadsheet program takes a higher row. */
const MAX_ROW_HEIGHT = 409

export interface TextSheet {
  sheet?: string
  /** In characters. */
  columns: { width: number }[]
  data: (CellObject | null)[][]
}

/** The whole width is printed on one page. By itself a program puts columns that have no room on further pages. */
const FIT_PAGE: Feature<Image['content']> = {
  files: {
    transform: {
      'xl/worksheets/sheet{id}.xml': {
        transform: (xml) =>
          xml
            .replace(/<worksheet[^>]*>/, '$&<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>')
            .replace('<pageSetup ', '$&fitToHeight="0" ')
            // a program may find another height when the reader changes the row
            .replaceAll(' customHeight="1"', ''),
      },
    },
  },
}

/** A workbook whose text wraps. Not every program makes room for that by itself, and then shows only the last line. */
export function writeSheets(sheets: TextSheet[]): Promise<Buffer> {
  const fitted = sheets.map(({ data, columns, ...options }) => {
    const toRow = (row: TextSheet['data'][number]) => {
      const lines = row.map((cell, column) => (cell?.wrap ? countLines(String(cell.value), columns[column].width) : 1))
      const height = Math.min(Math.max(...lines) * LINE_HEIGHT, MAX_ROW_HEIGHT)
      return row.map((cell) => cell && { ...cell, alignVertical: 'top' as const, height })
    }
    return { ...options, columns, orientation: 'landscape' as const, data: data.map(toRow) }
  })
  return writeExcelFile(fitted, { features: [FIT_PAGE] }).toBuffer()
}
