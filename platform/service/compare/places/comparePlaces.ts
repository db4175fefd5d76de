import { partition } from 'lodash-es'
import { spanTokens } from '../../documents/Span'
import { keyOf, type Token } from '../../documents/Token'
import type { ChangedPair, PlacedChange } from '../comparePassages'
import type { Edit } from '../describe/findEdits'
import { alignWords, tokensOfEdit } from './alignWords'
import { describeMove, joinLines } from './describeMove'
import { findMovedCells } from './findMovedCells'
import { findProse } from './findProse'
import { findSharedCells, type Match, readLines, type SharedCell, SIDES } from './findSharedCells'
import { heightTo, sideTo } from './Place'
import { partStretches } from './partStretches'
import { type PlacedWord, placeWords } from './placeWords'
import { readAsWritten } from './readAsWritten'
import { Writing } from './Writing'

const wordsOf = ({ tokens }: SharedCell) => [...tokens.left, ...tokens.right]

const editsOf = (pairs: readonly ChangedPair[]) => pairs.flatMap(({ changes }) => changes.flatMap(({ edits }) => edits))

/** Of the words that were read in their places: where more come in another order, the documents were written in two ways. */
const MOST_REWRITTEN = 0.2

/**
 * The words that two documents have in common, in the order in which these were written or, where that proves nothing, line
 * by line.
 */
function align(words: readonly PlacedWord[][], edited: ReadonlySet<Token>) {
  const places = new Map(words.flat().map((word) => [word.token, word]))
  const [left, right] = words.map(readAsWritten)
  if (left && right) {
    const alignment = alignWords(left, right, edited, places)
    const rewritten = alignment.crossing.filter(([token]) => !edited.has(token))
    if (rewritten.length <= MOST_REWRITTEN * alignment.matches.length)
      return { ...alignment, texts: { left, right }, isWritten: true }
  }
  const [a, b] = words.map((own) => readLines(own).flatMap((line) => line.map(({ token }) => token)))
  return { ...alignWords(a, b, edited, places), texts: { left: a, right: b }, isWritten: false }
}

/** Whether lines part the same columns in both documents, and in one of them leave a place blank. */
function leavesBlank({ cells, pair }: PlacedChange): boolean {
  if (!cells || SIDES.every((side) => cells[side].tokens.length > 0)) return false
  const [left, right] = SIDES.map((side) =>
    pair[side].every(({ table }) => table?.isGrid) ? pair[side][0].cells : undefined,
  )
  return left !== undefined && left.length === right?.length && SIDES.every((side) => cells[side].frame !== undefined)
}

/** Whether it was not guessed but stated by both documents: by their files, or by the lines around a blank place. */
function isStated(change: PlacedChange): boolean {
  const { cells, around } = change
  const isBlank = cells !== undefined && SIDES.every((side) => cells[side].tokens.length === 0)
  return isBlank || leavesBlank(change) || SIDES.every((side) => around[side].every(({ node }) => node !== undefined))
}

/** Looks at some pairs again, however their pages were read. */
function lookAgain(pairs: readonly ChangedPair[]): ChangedPair[] {
  const edits = editsOf(pairs)
  const edited = new Set(edits.flatMap(tokensOfEdit))
  const words = SIDES.map((side) => placeWords(pairs.flatMap((pair) => pair[side])))
  const { matches, crossing, missing, texts, isWritten } = align(words, edited)
  // a word stands where the one stood that it replaces
  const gone = new Set(missing)
  const replaced = edits.flatMap((edit): Match[] => {
    const [[from], [to]] = SIDES.map((side) => spanTokens(edit[side]))
    return from && to && gone.has(from) && gone.has(to) ? [[from, to]] : []
  })
  const cells = findSharedCells({ left: words[0], right: words[1] }, [...matches, ...crossing, ...replaced])
  const writing = new Writing(texts, cells)
  const crossed = new Set(crossing.flat())
  const isCrossed = ({ tokens }: SharedCell) => tokens.left.every((token) => crossed.has(token))
  const prose = new Set(SIDES.flatMap((side) => [...findProse(pairs.flatMap((pair) => pair[side]))]))
  const isProse = ({ tokens }: SharedCell) =>
    SIDES.every((side) => prose.has(tokens[side][0])) || SIDES.some((side) => tokens[side][0].isFloating)
  // of a clause that recurs in running text, another one may have been taken for it
  const isGuessed = ({ tokens }: SharedCell) =>
    SIDES.some((side) => prose.has(tokens[side][0])) && tokens.left.some((token) => crossed.has(token))
  // a merged cell shows its text beside any of its rows, so that what was written elsewhere may stand in the same place
  const [rewritten, others] = partition(
    cells,
    (cell) => isWritten && isCrossed(cell) && !isProse(cell) && writing.isByRow(cell),
  )
  const moved = [
    ...rewritten,
    ...others.filter((cell) => !cell.isInOrder && !isProse(cell)),
    ...findMovedCells(
      others.filter((cell) => !isGuessed(cell)),
      isProse,
      (cell) => isWritten && writing.isHeld(cell),
      (cell) => isWritten && writing.isReflowed(cell),
    ),
  ]
  // where the order proves nothing, a text has moved that stands above what it stood below
  const hasPassed = (cell: SharedCell) =>
    cells.some(
      (other) =>
        heightTo(cell.left, other.left) * heightTo(cell.right, other.right) === -1 &&
        SIDES.every((side) => sideTo(cell[side], other[side]) === 0),
    )
  const isUnplaced = (cell: SharedCell) => cell.tokens.left.some((token) => crossed.has(token)) && hasPassed(cell)
  const displaced = new Set([
    ...missing,
    ...moved.flatMap(wordsOf),
    ...(isWritten ? crossed : cells.filter(isUnplaced).flatMap(wordsOf)),
  ])
  // of several equal words, another one may have been taken for the one that is missing
  const unlisted = new Set(missing.filter((token) => !edited.has(token)).map(keyOf))
  const placed = new Set([...texts.left, ...texts.right])
  const isReal = (edit: Edit) =>
    tokensOfEdit(edit).some((token) => !placed.has(token) || displaced.has(token) || unlisted.has(keyOf(token)))
  const cleared = pairs.map((pair): ChangedPair => {
    const changes = pair.changes.map((change) => ({
      ...change,
      edits: isStated(change) ? change.edits : change.edits.filter(isReal),
    }))
    return { ...pair, changes: changes.filter(({ edits }) => edits.length > 0) }
  })
  const listed = new Set(editsOf(cleared).flatMap(tokensOfEdit))
  const [lines, entries] = partition(
    moved.filter((cell) => !wordsOf(cell).some((token) => listed.has(token))),
    isProse,
  )
  const added = [...entries, ...joinLines(lines, words.flat())].flatMap((cell) => describeMove(cell, cleared))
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
