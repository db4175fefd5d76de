import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Side } from '@/session/protocol/DiffRecord'
import { tokensOf } from '../../documents/Passage'
import type { ChangedPair } from '../comparePassages'
import { findLonely } from './findLonely'
import { SIDES } from './findSharedCells'

/** In paragraphs: what stands so near to a change may be part of what was read in two ways. */
const NEAR = 2
/** In words: a shorter paragraph may be a cell that was read by itself. */
const PROSE = 12

export const isChanged = ({ left, right, changes }: ChangedPair) =>
  changes.length > 0 || left.length === 0 || right.length === 0

/** Before which pairs a document may be cut: all that is read before the cut was also written before it. */
function findCuts(pairs: readonly ChangedPair[], side: Side): boolean[] {
  const places = pairs.map((pair) =>
    tokensOf(pair[side]).flatMap(({ chars: [first] }) =>
      first?.turn === undefined ? [] : [first.page * 1e6 + first.turn],
    ),
  )
  const firstBehind = places.map(() => Infinity)
  for (let index = places.length - 1, next = Infinity; index >= 0; index--) {
    for (const at of places[index]) next = Math.min(next, at)
    firstBehind[index] = next
  }
  let last = -Infinity
  return places.map((own, index) => {
    const isCut = last < firstBehind[index]
    for (const at of own) last = Math.max(last, at)
    return isCut
  })
}

/** The pairs around changes and around what stands side by side, apart from unchanged text that has nothing beside it. */
export function partStretches(pairs: readonly ChangedPair[]) {
  const lonely = new Set(SIDES.flatMap((side) => [...findLonely(pairs.flatMap((pair) => pair[side]))]))
  const isLonely = ({ left, right }: ChangedPair) => [...left, ...right].every((passage) => lonely.has(passage))
  const isNear = pairs.map(() => false)
  for (const order of [[...pairs.keys()], [...pairs.keys()].reverse()]) {
    let reach = 0
    for (const index of order) {
      if (isChanged(pairs[index]) || !isLonely(pairs[index])) reach = NEAR
      else if (tokensOf(pairs[index].left).length >= PROSE) reach--
      if (reach > 0) isNear[index] = true
    }
  }
  const cuts = SIDES.map((side) => findCuts(pairs, side))
  const isCut = (index: number) => isNear[index] !== isNear[index - 1] && cuts.every((own) => own[index])
  return splitBefore([...pairs.keys()], isCut).map((own) => ({
    pairs: own.map((index) => pairs[index]),
    isNear: own.some((index) => isNear[index]),
  }))
}
