import type { ChangedPair, PlacedChange } from '../comparePassages'
import { tokensOfEdit } from './alignWords'
import { describeMove } from './describeMove'
import { findDisplaced, wordsOf } from './findDisplaced'
import { SIDES } from './findSharedCells'
import { partStretches } from './partStretches'

/** Whether lines part the same columns in both documents, and in one of them leave a place blank. */
function leavesBlank({ cells, pair }: PlacedChange): boolean {
  if (!cells || SIDES.every((side) => cells[side].tokens.length > 0)) return false
  const [left, right] = SIDES.map((side) =>
    pair[side].every(({ table }) => table?.isGrid) ? pair[side][0].cells : undefined,
  )
  return left !== undefined && left.length === right?.length && SIDES.every((side) => cells[side].frame !== undefined)
}

/** Whether it was not guessed but stated by the lines of both documents, around a blank place. */
function isDrawn(change: PlacedChange): boolean {
  const { cells } = change
  const isBlank = cells !== undefined && SIDES.every((side) => cells[side].tokens.length === 0)
  return isBlank || leavesBlank(change)
}

/** Whether the files of both documents state what their paragraphs and cells are, as those of Word do. */
const areStated = (pairs: readonly ChangedPair[]) =>
  SIDES.every((side) => pairs.some((pair) => pair[side].some(({ tokens }) => tokens[0]?.node !== undefined)))

const editsOf = (pairs: readonly ChangedPair[]) => pairs.flatMap(({ changes }) => changes.flatMap(({ edits }) => edits))

/** Looks at some pairs again: drops the changes in which nothing has another place, and adds what moved unseen. */
function lookAgain(pairs: readonly ChangedPair[]): ChangedPair[] {
  const { moved, isDisplaced } = findDisplaced(pairs, editsOf(pairs))
  const isStated = areStated(pairs)
  const cleared = pairs.map((pair): ChangedPair => {
    const changes = pair.changes.map((change) => ({
      ...change,
      edits:
        isStated || isDrawn(change)
          ? change.edits
          : change.edits.filter((edit) => tokensOfEdit(edit).some(isDisplaced)),
    }))
    return { ...pair, changes: changes.filter(({ edits }) => edits.length > 0) }
  })
  const listed = new Set(editsOf(cleared).flatMap(tokensOfEdit))
  const added = moved
    .filter((cell) => !wordsOf(cell).some((token) => listed.has(token)))
    .flatMap((cell) => describeMove(cell, cleared))
  return cleared.map((pair) => ({
    ...pair,
    changes: [...pair.changes, ...added.flatMap(([own, change]) => (own === pair ? [change] : []))],
  }))
}

/**
 * A second look at what has been compared. How a page is laid out is partly guessed, and another design may lead to another
 * guess; but whatever the design, a text is written in one order.
 */
export function comparePlaces(compared: readonly ChangedPair[]): ChangedPair[] {
  return partStretches(compared).flatMap(({ pairs, isNear }) => (isNear ? lookAgain(pairs) : pairs))
}
