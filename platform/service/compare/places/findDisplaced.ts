import { partition } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { spanTokens } from '../../documents/Span'
import { keyOf, type Token } from '../../documents/Token'
import type { ChangedPair } from '../comparePassages'
import { cellsOf } from '../describe/describeChanges'
import type { Edit } from '../describe/findEdits'
import { alignWords, tokensOfEdit } from './alignWords'
import { joinLines } from './describeMove'
import { findMovedCells } from './findMovedCells'
import { findProse } from './findProse'
import { findSharedCells, type Match, readLines, type SharedCell, SIDES } from './findSharedCells'
import { heightTo } from './Place'
import { type PlacedWord, placeWords } from './placeWords'
import { readAsWritten } from './readAsWritten'
import { sidesOf } from './SharedTables'
import { Writing } from './Writing'

export const wordsOf = ({ tokens }: SharedCell) => [...tokens.left, ...tokens.right]

/** Of the words that were read in their places: where more come in another order, the documents were written in two ways. */
const MOST_REWRITTEN = 0.2

/** A row that a page cuts has the texts of its parts. */
function joinCells(rows: Passage[]): Passage[] {
  const cells = rows.length > 1 ? cellsOf(rows) : []
  return cells.length > 0 ? [{ ...rows[0], cells }] : rows
}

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

/** What stands in another place than in the other document, or only in one. */
export function findDisplaced(pairs: readonly ChangedPair[], edits: readonly Edit[]) {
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
  const prose = new Set(SIDES.flatMap((side) => [...findProse(pairs.flatMap((pair) => joinCells(pair[side])))]))
  const isProse = ({ tokens }: SharedCell) =>
    SIDES.every((side) => prose.has(tokens[side][0])) || SIDES.some((side) => tokens[side][0].isFloating)
  // a merged cell shows its text beside any of its rows, so that what was written elsewhere may stand in the same place
  const isRewritten = (cell: SharedCell) =>
    cell.tokens.left.every((token) => crossed.has(token)) && !isProse(cell) && writing.isByRow(cell)
  // of a clause that recurs in running text, another one may have been taken for it
  const isGuessed = ({ tokens }: SharedCell) =>
    SIDES.some((side) => prose.has(tokens[side][0])) && tokens.left.some((token) => crossed.has(token))
  // where the order proves nothing, a text has moved that stands above what it stood below
  const hasPassed = (cell: SharedCell) =>
    cells.some(
      (other) =>
        heightTo(cell.left, other.left) * heightTo(cell.right, other.right) === -1 &&
        sidesOf(cell, other).every((side) => side === 0),
    )
  const isUnplaced = (cell: SharedCell) =>
    cell.tokens.left.some((token) => crossed.has(token)) && (isProse(cell) || hasPassed(cell))

  const [rewritten, others] = partition(cells, (cell) => isWritten && isRewritten(cell))
  const inOtherPlace = findMovedCells(
    others.filter((cell) => !isGuessed(cell)),
    isProse,
    isWritten ? writing : undefined,
  )
  const [lines, entries] = partition(
    [...rewritten, ...others.filter((cell) => !cell.isInOrder && !isProse(cell)), ...inOtherPlace],
    isProse,
  )
  const displaced = new Set([
    ...missing,
    ...[...lines, ...entries].flatMap(wordsOf),
    ...(isWritten ? crossed : cells.filter(isUnplaced).flatMap(wordsOf)),
  ])
  // of several equal words, another one may have been taken for the one that is missing
  const unlisted = new Set(missing.filter((token) => !edited.has(token)).map(keyOf))
  const placed = new Set([...texts.left, ...texts.right])
  return {
    /** What both documents have in two places. */
    moved: [...entries, ...joinLines(lines, words.flat())],
    isDisplaced: (token: Token) => !placed.has(token) || displaced.has(token) || unlisted.has(keyOf(token)),
  }
}
