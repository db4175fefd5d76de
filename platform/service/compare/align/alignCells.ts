import { groupBy } from 'lodash-es'
import type { Cell, Passage } from '../../documents/Passage'
import { keyOf } from '../../documents/Token'
import type { Counterparts } from './Counterparts'
import { heaviestChain } from './heaviestChain'

interface RowPair {
  rows: [Passage, Passage]
  cells: [Cell[], Cell[]]
}

/** Only Word states the columns of its tables. A workbook's are paired before it is shown. */
const isPlain = ({ section, cells = [] }: Passage) =>
  section === undefined && cells.every(({ node, isRest }) => node !== undefined && !isRest)

function toRowPair({ left, right }: Counterparts): RowPair[] {
  if (left.length !== 1 || right.length !== 1) return []
  const [{ cells: a = [] }, { cells: b = [] }] = [left[0], right[0]]
  const isUneven = a.length > 0 && b.length > 0 && a.length !== b.length
  return isUneven && isPlain(left[0]) && isPlain(right[0]) ? [{ rows: [left[0], right[0]], cells: [a, b] }] : []
}

const textIn = ({ tokens }: Cell) => tokens.map(keyOf).join(' ')

/** The columns that have texts in common, in their order. */
function matchColumns(pairs: readonly RowPair[]) {
  const [[a, b]] = pairs.map(({ cells }) => cells)
  const matches = a.flatMap((_, left) =>
    b.map((_, right) => {
      const alike = pairs.filter(({ cells: [own, others] }) => {
        const text = textIn(own[left])
        return text !== '' && text === textIn(others[right])
      })
      return { left, right, weight: alike.length }
    }),
  )
  return heaviestChain(matches.filter(({ weight }) => weight > 0))
}

/**
 * Where one of two tables has more columns, gives the rows of the other an empty cell for each of them. Rows with another
 * number of cells are compared by their words alone, so that it would not matter in which column an amount stands.
 */
export function alignCells(pairs: readonly Counterparts[]): void {
  const tables = groupBy(pairs.flatMap(toRowPair), ({ rows, cells }) =>
    [...rows.map(({ table }) => table?.node), ...cells.map(({ length }) => length)].join(),
  )
  for (const own of Object.values(tables)) {
    const [narrow, wide] = own[0].cells[0].length < own[0].cells[1].length ? [0, 1] : [1, 0]
    const matches = matchColumns(own).map(({ left, right }) => [left, right])
    if (matches.length < own[0].cells[narrow].length) continue
    const counterparts = new Map(matches.map((places) => [places[wide], places[narrow]]))
    for (const { rows, cells } of own) {
      rows[narrow].cells = cells[wide].map((_, column) => {
        const counterpart = counterparts.get(column)
        return counterpart === undefined ? { tokens: [], node: cells[narrow][0].node } : cells[narrow][counterpart]
      })
    }
  }
}
