import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Side } from '@/session/protocol/DiffRecord'
import { tokensOf } from '../../documents/Passage'
import type { Span } from '../../documents/Span'
import type { ChangedPair, PlacedChange } from '../comparePassages'
import { type SharedCell, SIDES } from './findSharedCells'
import type { PlacedWord } from './placeWords'

/** Where a document has nothing that stands for a pair: behind what it has before that. */
function neighbourIn(pairs: readonly ChangedPair[], index: number, side: Side) {
  const before = pairs
    .slice(0, index)
    .findLast((pair) => pair[side].length > 0)
    ?.[side].at(-1)
  if (before) return { passage: before, after: true }
  const next = pairs.find((pair) => pair[side].length > 0)?.[side][0]
  return next && { passage: next, after: false }
}

/** Cells of which each text is one: running text that has moved is one difference, however many lines it has. */
export function joinLines(cells: readonly SharedCell[], words: readonly PlacedWord[]): SharedCell[] {
  if (cells.length < 2) return [...cells]
  const texts = new Map(words.map(({ token, text }) => [token, text]))
  const isOther = (cell: SharedCell, last: SharedCell) =>
    SIDES.some((side) => texts.get(cell.tokens[side][0]) !== texts.get(last.tokens[side][0]))
  return splitBefore(cells, (cell, [first]) => isOther(cell, first)).map((lines) => ({
    ...lines[0],
    tokens: { left: lines.flatMap(({ tokens }) => tokens.left), right: lines.flatMap(({ tokens }) => tokens.right) },
  }))
}

/** A moved cell is deleted where it stood, and inserted where it stands. */
export function describeMove({ tokens }: SharedCell, pairs: readonly ChangedPair[]): [ChangedPair, PlacedChange][] {
  return SIDES.map((side, at) => {
    const index = pairs.findIndex((pair) => pair[side].some((passage) => passage.tokens.includes(tokens[side][0])))
    const pair = pairs[index]
    const around = { left: tokensOf(pair.left), right: tokensOf(pair.right) }
    const [left, right] = SIDES.map((each): Span => {
      const places = tokens[each].map((token) => around[each].indexOf(token)).filter((place) => place >= 0)
      const from = places.length > 0 ? Math.min(...places) : 0
      return { within: around[each], from, to: each === side && places.length > 0 ? Math.max(...places) + 1 : from }
    })
    const other = SIDES[1 - at]
    const neighbours = pair[other].length > 0 ? {} : { [other]: neighbourIn(pairs, index, other) }
    return [pair, { type: 'cells_change', edits: [{ left, right }], around, pair, neighbours }]
  })
}
