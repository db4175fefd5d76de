import type { Side } from '@/session/protocol/DiffRecord'
import { type RenderedDocument, renderWorkbook } from '../renderDocument'
import { layOutPair, pairSheets } from './pairSheets'
import type { Sheet } from './Sheet'

/** Two workbooks, ready to be compared sheet by sheet. Each shows its sheets in its own order. */
export function renderWorkbooks(
  left: Sheet[],
  right: Sheet[],
  showLife?: () => void,
): [RenderedDocument, RenderedDocument] {
  const pairs = pairSheets(left, right)
  const tables = pairs.map((pair) => {
    showLife?.()
    return layOutPair(pair)
  })
  const render = (side: Side, sheets: Sheet[]) =>
    renderWorkbook(
      sheets.flatMap((sheet) => tables[pairs.findIndex((pair) => pair[side] === sheet)][side] ?? []),
      (table) => {
        showLife?.()
        return tables.findIndex((pair) => pair[side] === table)
      },
    )
  return [render('left', left), render('right', right)]
}
