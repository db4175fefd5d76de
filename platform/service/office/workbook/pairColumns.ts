import { groupBy } from 'lodash-es'
import { matchColumns } from '../../compare/align/matchColumns'
import { usedColumns } from './layOutSheet'
import type { Sheet } from './Sheet'

const columnsOf = ({ cells }: Sheet) =>
  Object.values(groupBy(cells, 'column')).map((own) => ({
    column: own[0].column,
    texts: own.map(({ text }) => text),
  }))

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
  if (own.length === others.length) return [byLetter, byLetter]

  const matches = matchColumns(columnsOf(right), columnsOf(left))
  const counterparts = new Map(matches.map((match) => [match.left, match.right]))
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
