import { partition } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { spanTokens } from '../../documents/Span'
import { isPicture, keyOf, type Token } from '../../documents/Token'
import type { ChangedPair } from '../comparePassages'
import { cellsOf } from '../describe/describeChanges'
import type { Edit } from '../describe/findEdits'
import { alignWords, tokensOfEdit } from './alignWords'
import { joinLines } from './describeMove'
import { findMovedCells } from './findMovedCells'
import { findOutOfCell } from './findOutOfCell'
import { findProse } from './findProse'
import { findSharedCells, type Match, readLines, type SharedCell, SIDES } from './findSharedCells'
import { findTaken } from './findTaken'
import { findDrawnRows } from './gatherRows'
import { joinCutCells } from './joinCutCells'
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
function align(words: readonly PlacedWord[][], edited: ReadonlySet<Token>, pairs: readonly ChangedPair[]) {
  const places = new Map(words.flat().map((word) => [word.token, word]))
  const arePrints = words.flat().every(({ token }) => token.node === undefined)
  function alignWritten(drawn: ReadonlySet<Passage>) {
    const [left, right] = words.map((own) => readAsWritten(own, arePrints, drawn))
    if (!left || !right) return undefined
    const texts = joinCutCells({ left, right }, pairs)
    const alignment = alignWords(texts.left, texts.right, edited, places)
    return { ...alignment, texts, rewritten: alignment.crossing.filter(([token]) => !edited.has(token)) }
  }
  const written = alignWritten(new Set())
  if (written && written.rewritten.length <= MOST_REWRITTEN * written.matches.length) {
    // a spreadsheet program writes some cells of each page last: a row that goes over to the next one passes those of others
    const changesPage = ([from, to]: Match) => places.get(from)?.page !== places.get(to)?.page
    const findDrawn = () => new Set(words.flatMap((own) => [...findDrawnRows(own)]))
    const byRow = arePrints && written.rewritten.some(changesPage) ? alignWritten(findDrawn()) : undefined
    const isBetter = byRow && byRow.rewritten.length < written.rewritten.length
    return { ...(isBetter ? byRow : written), isWritten: true }
  }
  const [a, b] = words.map((own) => readLines(own).flatMap((line) => line.map(({ token }) => token)))
  return { ...alignWords(a, b, edited, places), texts: { left: a, right: b }, isWritten: false }
}

/** A word stands where the one stood that it replaces. */
function matchReplaced(edits: readonly Edit[], missing: readonly Token[]): Match[] {
  const gone = new Set(missing)
  return edits.flatMap((edit): Match[] => {
    const [[from], [to]] = SIDES.map((side) => spanTokens(edit[side]))
    return from && to && gone.has(from) && gone.has(to) ? [[from, to]] : []
  })
}

/** Whether a text stands above one that it stood below, in the same column. */
const hasPassed = (cell: SharedCell, other: SharedCell) =>
  heightTo(cell.left, other.left) * heightTo(cell.right, other.right) === -1 &&
  sidesOf(cell, other).every((side) => side === 0)

/** Two prints may paint a picture before or behind the text, but a Word document tells which text it stands in. */
const isStatedPicture = ({ tokens }: SharedCell) =>
  isPicture(tokens.left[0]) && SIDES.some((side) => tokens[side][0].node !== undefined)

/** What stands in another place than in the other document, or only in one. */
export function findDisplaced(pairs: readonly ChangedPair[], edits: readonly Edit[]) {
  // the words of both documents, and the cells that these have in common
  const edited = new Set(edits.flatMap(tokensOfEdit))
  const [left, right] = SIDES.map((side) => placeWords(pairs.flatMap((pair) => pair[side])))
  const { matches, crossing, missing, texts, isWritten } = align([left, right], edited, pairs)
  const cells = findSharedCells({ left, right }, [...matches, ...crossing, ...matchReplaced(edits, missing)])
  const writing = isWritten ? new Writing(texts, cells) : undefined

  const crossed = new Set(crossing.flat())
  const hasCrossed = ({ tokens }: SharedCell) => tokens.left.some((token) => crossed.has(token))
  const prose = new Set(SIDES.flatMap((side) => [...findProse(pairs.flatMap((pair) => joinCells(pair[side])))]))
  const isProse = ({ tokens }: SharedCell) =>
    SIDES.every((side) => prose.has(tokens[side][0])) || SIDES.some((side) => tokens[side][0].isFloating)

  // a merged cell shows its text beside any of its rows, so that what was written elsewhere may stand in the same place
  const [rewritten, others] = partition(
    cells,
    (cell) =>
      cell.tokens.left.every((token) => crossed.has(token)) &&
      !isProse(cell) &&
      (isStatedPicture(cell) ? isWritten : writing?.isByRow(cell)),
  )
  const reordered = others.filter((cell) => !cell.isInOrder && !isProse(cell))
  // of a clause that recurs in running text, another one may have been taken for it
  const isGuessed = (cell: SharedCell) => SIDES.some((side) => prose.has(cell.tokens[side][0])) && hasCrossed(cell)
  const known = others.filter((cell) => !isGuessed(cell))
  const inOtherPlace = findMovedCells(known, isProse, writing)
  // where the order of writing proves nothing, one of several equal words may have been taken for another
  const outOfCell = isWritten ? findOutOfCell(known, new Set([...reordered, ...inOtherPlace])) : []
  const moved = [...new Set([...rewritten, ...reordered, ...inOtherPlace, ...outOfCell])]

  // where the order of writing proves nothing, what comes in another order may still stand in its place
  const isUnplaced = (cell: SharedCell) =>
    hasCrossed(cell) && (isProse(cell) || cells.some((other) => hasPassed(cell, other)))
  const displaced = new Set([
    ...missing,
    ...moved.flatMap(wordsOf),
    ...findTaken(pairs, [...left, ...right], [...matches, ...crossing], new Set(missing), edited),
    ...(isWritten ? crossed : cells.filter(isUnplaced).flatMap(wordsOf)),
  ])
  // of several equal words, another one may have been taken for the one that is missing
  const unlisted = new Set(missing.filter((token) => !edited.has(token)).map(keyOf))
  const placed = new Set([...texts.left, ...texts.right])
  const [lines, entries] = partition(moved, isProse)
  return {
    /** What both documents have in two places. */
    moved: [...entries, ...joinLines(lines, [...left, ...right])],
    /** Those of its words that a Word document states in another cell. */
    outOfCell: new Set(outOfCell.flatMap(wordsOf)),
    isDisplaced: (token: Token) => !placed.has(token) || displaced.has(token) || unlisted.has(keyOf(token)),
    /** Equal words of both documents, wherever they stand. */
    matches: [...matches, ...crossing],
  }
}
