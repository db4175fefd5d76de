import { groupBy } from 'lodash-es'
import { heaviestChain } from '../../compare/align/heaviestChain'
import { gramsOf, sharedGrams } from '../../compare/align/similarity'
import { usedColumns } from './layOutSheet'
import type { Sheet } from './Sheet'

/** So many cells of a column tell which one it is. More of them, or more columns, would take long. */
const MOST_CELLS = 200
const MOST_COLUMNS = 250

function matchColumns(left: Sheet, right: Sheet): Map<number, number> {
  const [own, others] = [left, right].map(({ cells }) =>
    Object.values(groupBy(cells, 'column')).map((column) => ({
      column: column[0].column,
      grams: gramsOf(column.slice(0, MOST_CELLS).map(({ text }) => text)),
    })),
  )
  const matches = own.flatMap(({ column, grams }) =>
    others.map((other) => {
      // of two that are equally alike, the one with the same letter
      const weight = sharedGrams(grams, other.grams) + (column === other.column ? 0.5 : 0)
      return { left: column, right: other.column, weight }
    }),
  )
  const chain = heaviestChain(matches.filter(({ weight }) => weight >= 1))
  return new Map(chain.map(({ left, right }) => [left, right]))
}

/**
 * The columns of two sheets, side by side. Where columns were only inserted or only deleted, the other sheet has gaps in
 * their places, or all the cells beside them would differ. A gap is half a number. Else each column stands beside the one
 * with its letter: what has moved to another column has changed.
 */
export function pairColumns(left: Sheet, right: Sheet): [number[], number[]] {
  const [own, others] = [usedColumns(left), usedColumns(right)]
  if (own.length > others.length) {
    const [rightColumns, leftColumns] = pairColumns(right, left)
    return [leftColumns, rightColumns]
  }
  const byLetter = usedColumns(left, right)
  if (own.length === others.length || others.length > MOST_COLUMNS) return [byLetter, byLetter]

  const counterparts = matchColumns(right, left)
  let inserted = 0
  const shifted = others.map((column) => (counterparts.has(column) ? column - inserted : column - ++inserted + 0.5))
  const areOnlyInserted =
    counterparts.size === own.length &&
    others.every((column, index) => {
      const counterpart = counterparts.get(column)
      return counterpart === undefined || counterpart === shifted[index]
    })
  return areOnlyInserted ? [shifted, others] : [byLetter, byLetter]
}
