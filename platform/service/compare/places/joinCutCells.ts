import { maxBy } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import { type Passage, tokensOf } from '../../documents/Passage'
import type { Token } from '../../documents/Token'
import type { Counterparts } from '../align/Counterparts'
import { cellsOf } from '../describe/describeChanges'
import { matchInOrder } from './alignWords'
import { SIDES } from './findSharedCells'

/** Whether a page cuts the row, which then was written half by half and not cell by cell. */
const isCut = (rows: readonly Passage[]) =>
  rows.some(({ cells }) => cells) && new Set(tokensOf(rows).map(({ chars }) => chars[0]?.page)).size > 1

/**
 * Two texts in the order in which they were written, but with the halves of the cells that a page cuts joined where that is
 * how the other document has their words: what is taken for a cut row may be two.
 */
export function joinCutCells(texts: Record<Side, Token[]>, pairs: readonly Counterparts[]): Record<Side, Token[]> {
  const rows = pairs.filter((pair) => SIDES.some((side) => isCut(pair[side])))
  if (rows.length === 0) return texts
  const joined = { left: [...texts.left], right: [...texts.right] }
  const [left, right] = SIDES.map((side) => new Map(texts[side].map((token, place) => [token, place])))
  const placesOf = { left, right }
  for (const row of rows) {
    const [lefts, rights] = SIDES.map((side) => {
      const isWritten = (token: Token) => placesOf[side].has(token)
      const written = tokensOf(row[side]).filter(isWritten)
      written.sort((a, b) => (placesOf[side].get(a) ?? 0) - (placesOf[side].get(b) ?? 0))
      const inCells = isCut(row[side]) ? tokensOf(cellsOf(row[side])).filter(isWritten) : []
      return inCells.length === written.length ? [written, inCells] : [written]
    })
    const orders = lefts.flatMap((left) => rights.map((right) => ({ left, right })))
    const best = maxBy(orders, (order) => matchInOrder(order.left, order.right).length) ?? orders[0]
    for (const side of SIDES) {
      const places = orders[0][side].map((token) => placesOf[side].get(token) ?? 0)
      for (const [at, token] of best[side].entries()) joined[side][places[at]] = token
    }
  }
  return joined
}
