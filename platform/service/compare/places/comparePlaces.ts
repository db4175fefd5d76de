import { countBy } from 'lodash-es'
import { type Passage, tokensOf } from '../../documents/Passage'
import { keyOf, type Token } from '../../documents/Token'
import { isPrintedBox } from '../align/pairBoxes'
import type { ChangedPair, PlacedChange } from '../comparePassages'
import type { Edit } from '../describe/findEdits'
import { tokensOfEdit } from './alignWords'
import { describeMove } from './describeMove'
import { findChangedColumns } from './findChangedColumns'
import { findDisplaced, wordsOf } from './findDisplaced'
import { findSettled } from './findSettled'
import { type Match, SIDES } from './findSharedCells'
import { partStretches } from './partStretches'
import { standsAsMerged } from './standsAsMerged'

/** Whether lines part the rows and columns of a table, or its file states them. */
const isSure = ({ table }: Passage) => table?.isGrid || table?.node !== undefined

/** Whether the columns were not guessed but drawn: lines part as many in both documents. */
function areDrawn(change: PlacedChange): boolean {
  const { cells, pair, tellsMerge } = change
  // of a blank place only lines tell that a merged cell covers it
  if (cells && SIDES.every((side) => cells[side].tokens.length === 0)) return true
  if (tellsMerge && ([...pair.left, ...pair.right].every(isSure) || !standsAsMerged(change))) return true
  const [left, right] = SIDES.map((side) =>
    pair[side].every(({ table }) => table?.isGrid) ? pair[side][0]?.cells : undefined,
  )
  return left !== undefined && left.length === right?.length
}

/** Whether a row is all there: lines draw it, or its file states it, and no page's end is near that may cut it. */
function isWhole(row: Passage): boolean {
  const { table } = row
  if (!table || (!table.isGrid && table.node === undefined)) return false
  const at = table.rows.indexOf(row)
  const near = tokensOf(table.rows.slice(Math.max(0, at - 1), at + 2))
  return new Set(near.map(({ chars: [place] }) => place?.page)).size === 1
}

/** Whether a row has one text in both documents, as the framed boxes of a form have: beside it nothing can be guessed wrong. */
const isBox = ({ left, right }: ChangedPair) =>
  left.length === 1 &&
  right.length === 1 &&
  [...left, ...right].every((row) => row.cells?.filter(({ tokens }) => tokens.length > 0).length === 1 && isWhole(row))

/** The words that one document has more often in a row than the other one: they were not just read in another order. */
function findGone({ left, right }: ChangedPair): Token[] {
  const [a, b] = [left, right].map((rows) => countBy(tokensOf(rows), keyOf))
  return tokensOf([...left, ...right]).filter((token) => a[keyOf(token)] !== b[keyOf(token)])
}

/** Whether the files of both documents state what their paragraphs and cells are, as those of Word do. */
const areStated = (pairs: readonly ChangedPair[]) =>
  SIDES.every((side) => pairs.some((pair) => pair[side].some(({ tokens }) => tokens[0]?.node !== undefined)))

/** The number of a page stands at the margin, whatever its title: in the contents nothing moves from place to place. */
const areContents = ({ left, right }: ChangedPair) => [...left, ...right].every(({ kind }) => kind === 'contents')

/** Only what stands in a workbook names its sheet. */
const isInWorkbook = ({ left, right }: ChangedPair) => [...left, ...right].some(({ section }) => section !== undefined)

const editsOf = (pairs: readonly ChangedPair[]) => pairs.flatMap(({ changes }) => changes.flatMap(({ edits }) => edits))

/**
 * Of two prints: the changes of running text whose words the other document has among those that are told. Else a sentence that
 * a new table parts from its paragraph would be told as struck out, and nothing would tell that it is still there.
 */
function findOtherHalves(pairs: readonly ChangedPair[], told: readonly Edit[], matches: readonly Match[]): Edit[] {
  // a Word document states its paragraphs, which its print may break
  if (pairs.some(({ left, right }) => [...left, ...right].some(({ node }) => node !== undefined))) return []
  const words = new Set(told.flatMap(tokensOfEdit))
  const others = new Set(matches.filter((match) => match.some((token) => words.has(token))).flat())
  const texts = pairs.filter(({ left, right }) => [...left, ...right].every(({ kind }) => kind !== 'row'))
  return editsOf(texts).filter((edit) => tokensOfEdit(edit).every((token) => others.has(token)))
}

/** Looks at some pairs again: drops the changes in which nothing has another place, and adds what moved unseen. */
function lookAgain(pairs: readonly ChangedPair[]): ChangedPair[] {
  const { moved, outOfCell, isDisplaced, matches } = findDisplaced(
    pairs.filter((pair) => pair.changes.length > 0 || !isPrintedBox(pair)),
    editsOf(pairs),
  )
  const isStated = areStated(pairs)
  const elsewhere = new Set([...findChangedColumns(pairs), ...pairs.filter(isBox).flatMap(findGone)])
  const isTold = (edit: Edit) => tokensOfEdit(edit).some((token) => isDisplaced(token) || elsewhere.has(token))
  const told = pairs.flatMap(({ changes }) =>
    changes.flatMap((change) => (isStated || areDrawn(change) ? change.edits : change.edits.filter(isTold))),
  )
  const kept = new Set([...told, ...findOtherHalves(pairs, told, matches)])
  const cleared = pairs.map((pair): ChangedPair => {
    const changes = pair.changes.map((change) => ({ ...change, edits: change.edits.filter((edit) => kept.has(edit)) }))
    return { ...pair, changes: changes.filter(({ edits }) => edits.length > 0) }
  })
  const contents = pairs.filter(areContents).flatMap(({ left, right }) => tokensOf([...left, ...right]))
  const listed = new Set([...editsOf(cleared).flatMap(tokensOfEdit), ...contents])
  const settled = findSettled(pairs)
  const added = moved
    .filter((cell) => !wordsOf(cell).some((token) => listed.has(token)))
    .filter((cell) => !wordsOf(cell).every((token) => settled.has(token) && !outOfCell.has(token)))
    .flatMap((cell) => describeMove(cell, cleared))
  return cleared.map((pair) => ({
    ...pair,
    changes: [...pair.changes, ...added.flatMap(([own, change]) => (own === pair ? [change] : []))],
  }))
}

/**
 * A second look at what has been compared. How a page is laid out is partly guessed, and another design may lead to another
 * guess; but whatever the design, a text is written in one order. In a workbook nothing is guessed, nor written in an order.
 */
export function comparePlaces(compared: readonly ChangedPair[]): ChangedPair[] {
  if (compared.some(isInWorkbook)) return [...compared]
  return partStretches(compared).flatMap(({ pairs, isNear }) => (isNear ? lookAgain(pairs) : pairs))
}
