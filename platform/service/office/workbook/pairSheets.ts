import { isEqual } from 'lodash-es'
import type { Table } from '../OfficeDocument'
import { layOutSheet } from './layOutSheet'
import { pairColumns } from './pairColumns'
import type { Sheet } from './Sheet'

/** Two sheets that stand for each other. One side is absent where a sheet was added or removed. */
export interface SheetPair<Content> {
  left?: Content
  right?: Content
}

/** Pairs sheets by name, the rest by order. The pairs are in the order of the left workbook, with added sheets last. */
export function pairSheets(left: readonly Sheet[], right: readonly Sheet[]): SheetPair<Sheet>[] {
  const leftNames = new Set(left.map(({ name }) => name))
  const unnamed = right.filter(({ name }) => !leftNames.has(name))
  const pairs = left.map((sheet) => ({
    left: sheet,
    right: right.find(({ name }) => name === sheet.name) ?? unnamed.shift(),
  }))
  return [...pairs, ...unnamed.map((sheet) => ({ right: sheet }))]
}

/** The values behind each text that a sheet shows, in their order. */
function valuesByText({ cells }: Sheet): Map<string, string[]> {
  const values = new Map<string, string[]>()
  for (const { text, exact } of cells) {
    if (!values.get(text)?.push(exact)) values.set(text, [exact])
  }
  return values
}

/** The texts behind which the two sheets do not have the same values. */
function deceptiveTexts(left: Sheet, right: Sheet): Set<string> {
  const rightValues = valuesByText(right)
  const deceptive = [...valuesByText(left)].filter(([text, own]) => {
    const other = rightValues.get(text)
    return other && !isEqual(own, other) && new Set([...own, ...other]).size > 1
  })
  return new Set(deceptive.map(([text]) => text))
}

/**
 * Two sheets as tables with the same columns. Values that differ but look alike are written in full on both sides,
 * so that comparing the texts compares the values.
 */
export function layOutPair({ left, right }: SheetPair<Sheet>): SheetPair<Table> {
  if (!left || !right) return { left: left && layOutSheet(left), right: right && layOutSheet(right) }
  const [leftColumns, rightColumns] = pairColumns(left, right)
  const deceptive = deceptiveTexts(left, right)
  const layOut = (sheet: Sheet, columns: number[]) => {
    const cells = sheet.cells.map((cell) =>
      deceptive.has(cell.text) ? { ...cell, text: `${cell.text}（${cell.exact}）` } : cell,
    )
    return layOutSheet({ ...sheet, cells }, columns)
  }
  return { left: layOut(left, leftColumns), right: layOut(right, rightColumns) }
}
