import { boxAround } from '@platform/pdf-engine/layout/boxes'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { maxBy, partition, sortBy } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import { type Passage, tokensOf } from '../../documents/Passage'
import type { Token } from '../../documents/Token'
import type { Counterparts } from '../align/Counterparts'
import { matchInOrder } from './alignWords'
import { CELL_GAP, gapBetween, isLevel, SIDES } from './findSharedCells'
import { sideTo } from './Place'
import { type PlacedWord, placeWords } from './placeWords'

const wordsOf = (tokens: Token[]) => placeWords([{ kind: 'paragraph', tokens, numbering: 0 }])

const pageOf = ({ chars }: Token) => chars[0]?.page

/**
 * In which cell of a cut row each word stands. Where only some of the cells go on, a page may begin with their rests as a text
 * or as a row of fewer cells: each line belongs to the cell that it stands below.
 */
function findColumns(rows: readonly Passage[]): Map<Token, number> {
  const [halves, rests] = partition(rows, ({ cells }) => cells?.length === rows[0].cells?.length)
  const cells = halves.flatMap(({ cells = [] }) => cells.map(({ tokens }, column) => ({ tokens, column })))
  const columns = new Map(cells.flatMap(({ tokens, column }) => tokens.map((token) => [token, column])))
  const placed = cells
    .map(({ tokens, column }) => ({ words: wordsOf(tokens), column }))
    .filter(({ words }) => words.length > 0)
    .map(({ words, column }) => ({ ...words[0], box: boxAround(words), column }))
  const isBehind = (word: PlacedWord, last: PlacedWord) => isLevel(last, word) && gapBetween(last, word) < CELL_GAP
  const lines = splitBefore(wordsOf(tokensOf(rests)), (word, line) => !isBehind(word, line[line.length - 1]))
  for (const line of lines) {
    const above = placed.filter((cell) => sideTo({ ...line[0], box: boxAround(line) }, cell) === 0)
    const [column, ...others] = new Set(above.map((cell) => cell.column))
    if (others.length === 0 && column !== undefined) for (const { token } of line) columns.set(token, column)
  }
  return columns
}

/**
 * A page cuts a row into halves that are written one after the other. Puts the words of the last row on each page and of the
 * first one on the next into the order of their cells.
 */
function joinHalves(written: readonly Token[], rows: readonly Passage[]): Token[] {
  const columns = findColumns(rows)
  const columnOf = (token: Token) => columns.get(token) ?? Infinity
  const parts = splitBefore(written, (token, part) => {
    const last = part[part.length - 1]
    return pageOf(token) !== pageOf(last) || columnOf(token) < columnOf(last)
  })
  const joined: Token[][] = []
  for (const [index, part] of parts.entries()) {
    const isHalf = index > 0 && pageOf(part[0]) !== pageOf(parts[index - 1][0])
    joined.push(isHalf ? sortBy([...(joined.pop() ?? []), ...part], columnOf) : part)
  }
  return joined.flat()
}

/**
 * Two texts in the order in which they were written, but with the halves of the cells that a page cuts joined where that is
 * how the other document has their words: what is taken for a cut row may be two.
 */
export function joinCutCells(texts: Record<Side, Token[]>, pairs: readonly Counterparts[]): Record<Side, Token[]> {
  const isCut = (rows: readonly Passage[]) =>
    rows.some(({ cells }) => cells) && new Set(tokensOf(rows).map(pageOf)).size > 1
  const rows = pairs.filter((pair) => SIDES.some((side) => isCut(pair[side])))
  if (rows.length === 0) return texts
  const joined = { left: [...texts.left], right: [...texts.right] }
  const [left, right] = SIDES.map((side) => new Map(texts[side].map((token, place) => [token, place])))
  const placesOf = { left, right }
  for (const row of rows) {
    const [lefts, rights] = SIDES.map((side) => {
      const written = sortBy(
        tokensOf(row[side]).filter((token) => placesOf[side].has(token)),
        (token) => placesOf[side].get(token),
      )
      return isCut(row[side]) ? [written, joinHalves(written, row[side])] : [written]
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
