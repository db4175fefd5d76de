import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Side } from '@/session/protocol/DiffRecord'
import { tokensOf } from '../../documents/Passage'
import type { ChangedPair } from '../comparePassages'
import { findLonely } from './findLonely'
import { SIDES } from './findSharedCells'

/** In words: so far around what may have changed its place, it can be told from the places of other texts. */
const REACH = 200
/** In points, and in texts written. */
const SAME_SHIFT = 0.5

const isChanged = ({ left, right, changes }: ChangedPair) =>
  changes.length > 0 || left.length === 0 || right.length === 0

/** Before which pairs a document may be cut: all that is read before the cut was also written before it. */
function findCuts(pairs: readonly ChangedPair[], side: Side): boolean[] {
  const turns = pairs.map((pair) => {
    let [first, last] = [Infinity, -Infinity]
    for (const { tokens } of pair[side]) {
      for (const { chars } of tokens) {
        if (chars[0]?.turn === undefined) continue
        const turn = chars[0].page * 1e6 + chars[0].turn
        if (turn < first) first = turn
        if (turn > last) last = turn
      }
    }
    return { first, last }
  })
  const firstBehind = turns.map(({ first }) => first)
  for (let index = turns.length - 2; index >= 0; index--)
    firstBehind[index] = Math.min(firstBehind[index], firstBehind[index + 1])
  let lastBefore = -Infinity
  return turns.map(({ last }, index) => {
    const isCut = lastBefore < firstBehind[index]
    lastBefore = Math.max(lastBefore, last)
    return isCut
  })
}

type Shift = readonly number[]

const areAlike = (a: Shift, b: Shift) => a.every((by, axis) => Math.abs(by - b[axis]) < SAME_SHIFT)

/**
 * How far the words of a pair have shifted, if they all have alike: on their page and in the order of writing, since a cell
 * that is merged with others may show its text in the same place.
 */
function findShift({ left, right }: ChangedPair): Shift | undefined {
  const [a, b] = [tokensOf(left), tokensOf(right)]
  if (a.length !== b.length) return undefined
  let shift: Shift | undefined
  for (const [index, token] of a.entries()) {
    const [from, to] = [token.chars.at(0), b[index].chars.at(0)]
    if (!from || !to || from.line.direction !== to.line.direction) return undefined
    const own = [
      to.page - from.page,
      to.box[0] - from.box[0],
      to.box[1] - from.box[1],
      (to.turn ?? 0) - (from.turn ?? 0),
    ]
    shift ??= own
    if (!areAlike(own, shift)) return undefined
  }
  return shift
}

/** Which pairs are among some, or stand near to one of these. */
function findNear(pairs: readonly ChangedPair[], isAmong: (pair: ChangedPair, index: number) => boolean): boolean[] {
  const among = pairs.map(isAmong)
  const isNear = [...among]
  for (const order of [[...pairs.keys()], [...pairs.keys()].reverse()]) {
    let reach = 0
    for (const index of order) {
      if (among[index]) reach = REACH
      if (reach > 0) isNear[index] = true
      for (const { tokens } of pairs[index].left) reach -= tokens.length
    }
  }
  return isNear
}

/**
 * The stretches of two texts. One is near where something may have been read in two ways, or have moved: where texts stand
 * side by side, and stand to each other as they don't in the other document.
 */
export function partStretches(pairs: readonly ChangedPair[]) {
  const lonely = new Set(SIDES.flatMap((side) => [...findLonely(pairs.flatMap((pair) => pair[side]))]))
  const cuts = SIDES.map((side) => findCuts(pairs, side))
  const isBesideNothing = ({ left, right }: ChangedPair) => [...left, ...right].every((passage) => lonely.has(passage))
  const mayBeMisread = findNear(pairs, (pair) => !isBesideNothing(pair))
  const shifts = pairs.map((pair, index) => (mayBeMisread[index] && !isChanged(pair) ? findShift(pair) : undefined))
  const mayHaveMoved = findNear(pairs, (_, index) => {
    const [before, own] = [shifts[index - 1], shifts[index]]
    return mayBeMisread[index] && (!own || (before !== undefined && !areAlike(before, own)))
  })
  const isNear = mayBeMisread.map((may, index) => may && mayHaveMoved[index])
  const isCut = (index: number) => isNear[index] !== isNear[index - 1] && cuts.every((own) => own[index])
  return splitBefore([...pairs.keys()], isCut).map((own) => ({
    pairs: own.map((index) => pairs[index]),
    isNear: own.some((index) => isNear[index]),
  }))
}
