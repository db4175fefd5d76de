import { type Passage, type Table, tokensOf } from '../../documents/Passage'
import type { Token } from '../../documents/Token'

/** Copies of passages with other tokens, or without some. What has none left is left out. */
export function replaceTokens(passages: readonly Passage[], replace: (tokens: Token[]) => Token[]): Passage[] {
  const tables = new Map<Table, Table>()
  return passages.flatMap((passage) => {
    const cells = passage.cells?.map((cell) => ({
      ...cell,
      tokens: replace(cell.tokens),
      shown: cell.shown && replace(cell.shown),
    }))
    const tokens = cells ? tokensOf(cells) : replace(passage.tokens)
    if (tokens.length === 0) return []
    const numbering = replace(passage.tokens.slice(0, passage.numbering)).length
    const copy = { ...passage, tokens, cells, numbering }
    if (passage.table) {
      copy.table = tables.get(passage.table) ?? { ...passage.table, rows: [] }
      copy.table.rows.push(copy)
      tables.set(passage.table, copy.table)
    }
    return [copy]
  })
}
