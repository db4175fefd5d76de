import type { Passage } from '../documents/Passage'
import { type Token, textOf } from '../documents/Token'
import { ACCOUNT } from './companyName'
import { isHeadRow } from './isHeadRow'

const HAS_ACCOUNT = new RegExp(ACCOUNT)
const ENDS_WITH_ACCOUNT = new RegExp(`${ACCOUNT}.{0,9}$`)

/** What stands below 开户银行: as the next line, or in the same column of a table up to the next head. */
export function findBelowAccount(body: readonly Passage[]): Set<Token> {
  const found = new Set<Token>()
  const add = (tokens: readonly Token[]) => {
    for (const token of tokens) found.add(token)
  }
  const columns = new Set<number>()
  let above: Passage | undefined
  for (const passage of body) {
    const { tokens, cells = [], table } = passage
    if (table !== above?.table) columns.clear()
    if (!table && above && !above.table && ENDS_WITH_ACCOUNT.test(textOf(above.tokens))) add(tokens)
    const isHead = columns.size > 0 && isHeadRow(cells, false)
    for (const [column, cell] of cells.entries()) {
      if (cell.tokens.length === 0) continue
      if (HAS_ACCOUNT.test(textOf(cell.tokens))) columns.add(column)
      else if (isHead) columns.delete(column)
      else if (columns.has(column)) add(cell.tokens)
    }
    above = passage
  }
  return found
}
