import { tokensOf } from '../../documents/Passage'
import type { Token } from '../../documents/Token'
import type { ChangedPair } from '../comparePassages'
import { cellsOf } from '../describe/describeChanges'
import { tokensOfEdit } from './alignWords'
import { SIDES } from './findSharedCells'

/** Whether the files of both documents state the paragraph. */
const isStatedText = ({ left, right }: ChangedPair) =>
  [...left, ...right].every(({ cells, tokens }) => !cells && tokens[0]?.node !== undefined)

/**
 * The words of cells that read the same and were not guessed: a Word document states them, and lines draw as many in its print.
 * Wherever these stand in their column, none has moved. What a print has as one cell may be a table inside it. Nor has a word of a
 * paragraph that the files of both documents state.
 */
export function findSettled(pairs: readonly ChangedPair[]): Set<Token> {
  return new Set(
    pairs.flatMap((pair) => {
      const rows = [...pair.left, ...pair.right]
      const edited = new Set(pair.changes.flatMap(({ edits }) => edits.flatMap(tokensOfEdit)))
      if (isStatedText(pair)) return tokensOf(rows).filter((token) => !edited.has(token))
      const stated = rows.filter(({ table }) => table?.node !== undefined)
      // where a print has several rows as one, a cell may have gone to the next one
      if (stated.length !== 1 || !rows.every(({ table }) => table?.node !== undefined || table?.isGrid)) return []
      const [left, right] = SIDES.map((side) => (pair[side].length > 0 ? cellsOf(pair[side]) : []))
      if (left.length !== right.length) return []
      return left.flatMap((cell, column) => {
        const words = [...cell.tokens, ...right[column].tokens]
        const hasTable = [cell, right[column]].some(({ tables = [] }) => tables.length > 0)
        return hasTable || words.some((token) => edited.has(token)) ? [] : words
      })
    }),
  )
}
