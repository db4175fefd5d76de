import { centerY, heightOf, widthOf } from '@platform/pdf-engine/layout/boxes'
import { minBy, orderBy } from 'lodash-es'
import { isPicture } from '../../documents/Token'
import { type SharedCell, SIDES } from './findSharedCells'
import { areAligned, heightTo, isBeside, mayBeBeside, type Place, sideTo } from './Place'
import { SharedTables, sidesOf } from './SharedTables'
import type { Writing } from './Writing'

/** In em: the middles, or the upper edges, of what is set to one line differ by less. */
const ON_LINE = 0.05
/** In em: the heights of cells with as many lines differ by less. */
const SAME_HEIGHT = 0.5
/** In em: the edges, or the middles, of a column's entries differ by less. */
const IN_COLUMN = 0.15

/** Whether two cells are set to one line, which those of two blocks side by side hardly ever are. */
function areOnLine(a: Place, b: Place): boolean {
  if (!isBeside(a, b) || sideTo(a, b) === 0) return false
  const near = (x: number, y: number) => Math.abs(x - y) < ON_LINE * Math.min(a.em, b.em)
  return near(a.box[1], b.box[1]) || near(centerY(a.box), centerY(b.box))
}

/** Whether two cells stand beside each other and are as high: beside a picture, the text of another row may stand. */
const areLevel = (a: Place, b: Place) =>
  isBeside(a, b) && Math.abs(heightOf(a.box) - heightOf(b.box)) < SAME_HEIGHT * Math.min(a.em, b.em)

/** Whether the left edges, the middles and the right edges of two cells are aligned. */
const alignmentsOf = ({ area, box: a, em }: Place, { area: otherArea, box: b }: Place) =>
  [a[0] - b[0], (a[0] + a[2] - b[0] - b[2]) / 2, a[2] - b[2]].map(
    (distance) => area === otherArea && Math.abs(distance) < IN_COLUMN * em,
  )

const areApart = (a: Place, b: Place) => !isBeside(a, b) && !mayBeBeside(a, b)

/**
 * Whether a Word document has two cells in a row of a table inside a cell, but its print has one below the other: there such a
 * table may be no more than lines of text.
 */
const arePartedRow = (cell: SharedCell, other: SharedCell) =>
  SIDES.some((side, at) => {
    const [own, printed] = [side, SIDES[1 - at]]
    const isRow = cell[own].isInner && isBeside(cell[own], other[own]) && sideTo(cell[own], other[own]) !== 0
    return (
      isRow &&
      !cell[printed].isInner &&
      !isBeside(cell[printed], other[printed]) &&
      sideTo(cell[printed], other[printed]) === 0
    )
  })

/**
 * What tells that a cell has left its row: it has changed sides with another one, or was set to one line with some and now is
 * with others. `hasPlace` tells which may not be set otherwise, as running text is, and `areInRow` what is set to one line.
 */
function rowClashes(
  cell: SharedCell,
  near: readonly SharedCell[],
  hasPlace: (cell: SharedCell) => boolean,
  isHeld: (cell: SharedCell) => boolean,
  areInRow: (a: Place, b: Place) => boolean,
): SharedCell[] {
  const turned = near.filter((other) => {
    const [left, right] = sidesOf(cell, other)
    return (
      (left * right === -1 && SIDES.every((side) => isBeside(cell[side], other[side]))) || arePartedRow(cell, other)
    )
  })
  if (!hasPlace(cell) || isHeld(cell)) return turned
  const [lost, gained] = SIDES.map((side, at) =>
    near.filter(
      (other) =>
        hasPlace(other) && areInRow(cell[side], other[side]) && areApart(cell[SIDES[1 - at]], other[SIDES[1 - at]]),
    ),
  )
  return lost.length > 0 && gained.length > 0 ? [...lost, ...gained, ...turned] : turned
}

/** Whether two cells are aligned, by the same edge in both documents. */
function keepAligned(a: SharedCell, b: SharedCell): boolean {
  const [left, right] = SIDES.map((side) => alignmentsOf(a[side], b[side]))
  return left.some((isAligned, edge) => isAligned && right[edge])
}

const changesSides = (cell: SharedCell, other: SharedCell) =>
  sideTo(cell.left, other.left) !== sideTo(cell.right, other.right)

/** What tells that a cell has left its column: it stands in one column here, and in another one there, which both documents have. */
function columnClashes(cell: SharedCell, tables: SharedTables, areAlike: boolean): SharedCell[] {
  if (!tables.near(cell).some((other) => changesSides(cell, other)) || !tables.hasColumn(cell)) return []
  const hasRow = SIDES.map((side) => tables.near(cell).some((other) => isBeside(cell[side], other[side])))
  // an option may have a line to itself in one document only: it has no column in tables beyond the next line of text
  const mayBeBroken = hasRow[0] !== hasRow[1]
  const rows = tables
    .rowsAround(cell)
    .filter((other) => tables.hasColumn(other) && !(mayBeBroken && tables.isPartedFrom(cell, other)))
  const [left, entered] = SIDES.map((side, at) =>
    rows.filter(
      (other) =>
        sideTo(cell[side], other[side]) === 0 &&
        Math.abs(sideTo(cell[SIDES[1 - at]], other[SIDES[1 - at]]) ?? 0) === 1 &&
        (areAligned(cell[side], other[side]) || tables.isHeadOf(cell, other, side)) &&
        tables.areInTable(cell, other),
    ),
  )
  const crossed = rows.filter((other) => {
    const [a, b] = sidesOf(cell, other)
    return a * b === -1 && tables.areInTable(cell, other)
  })
  // where it has gone, an empty column may have no head: then the entries next to it tell which one it has left
  const nearest = minBy(rows, (other) => Math.abs(centerY(other.left.box) - centerY(cell.left.box)))
  const isNext = (other: SharedCell) =>
    other === nearest || (nearest !== undefined && tables.matesOf(nearest).includes(other))
  const isColumn = (others: SharedCell[]) =>
    areAlike || others.some((a) => isNext(a) && others.some((b) => a !== b && keepAligned(a, b)))
  const hasMoved = (left.length > 0 && entered.length > 0) || [left, entered].some(isColumn)
  return hasMoved ? [...left, ...entered, ...crossed] : crossed
}

/**
 * Whether a text goes over from below one head to below another, as a duty that the other party takes over. Each has a column
 * of texts, and nothing stands between: columns of text below a table are only broken elsewhere.
 */
function isBelowOtherHead(text: SharedCell, tables: SharedTables, isHeld: (cell: SharedCell) => boolean): boolean {
  const head = tables.headOf(text)
  // the heads of newspaper columns were written each with its column
  if (!head || !isHeld(head)) return false
  const heads = [head, ...tables.matesOf(head)]
  // a line of text over several columns ends them
  const endsColumns = (line: SharedCell) =>
    SIDES.some(
      (side) =>
        heightTo(text[side], line[side]) === 1 &&
        heightTo(line[side], head[side]) === 1 &&
        heads.filter((own) => sideTo(line[side], own[side]) === 0).length > 1,
    )
  if (tables.near(text).some(endsColumns)) return false
  // what a page begins with stands below nothing
  const isBelow = (own: SharedCell, other: SharedCell) =>
    SIDES.map((side) => own[side].page === other[side].page && sideTo(own[side], other[side]) === 0)
  const columns = heads.filter((own) =>
    tables.near(text).some((other) => !heads.includes(other) && isBelow(other, own).every(Boolean)),
  )
  const [left, right] = SIDES.map((_, at) => columns.filter((own) => isBelow(text, own)[at]))
  return left.length === 1 && right.length === 1 && left[0] !== right[0]
}

/** Whether two documents are set alike, as two prints from one template: most cells are of one size and keep both edges. */
function areSetAlike(cells: readonly SharedCell[]): boolean {
  const kept = cells.filter(({ left, right }) => left.em === right.em && alignmentsOf(left, right).every(Boolean))
  return kept.length > cells.length / 2
}

/** Where two documents are set alike: what has left its place, while its row stayed and no column went with it. */
function findOutOfPlace(cells: readonly SharedCell[], tables: SharedTables): SharedCell[] {
  const hasStayed = ({ left, right }: SharedCell) => alignmentsOf(left, right).some(Boolean)
  // a cell that is merged with another one is only wider
  const hasWidth = ({ left, right }: SharedCell) =>
    Math.abs(widthOf(left.box) - widthOf(right.box)) < IN_COLUMN * left.em
  const found = cells.filter((cell) => {
    if (hasStayed(cell) || !hasWidth(cell) || !tables.matesOf(cell).some(hasStayed)) return false
    const rows = tables.rowsAround(cell)
    // the entries of a column that is aligned otherwise still stand below each other
    const keepsColumn = rows.some((other) => SIDES.every((side) => areAligned(cell[side], other[side])))
    return !keepsColumn && rows.some((other) => hasStayed(other) && changesSides(cell, other))
  })
  // what stands close behind another text is only pushed by that
  return found.filter((cell) => !found.some((other) => SIDES.some((side) => tables.follows(cell, other, side))))
}

/** Whether a cell stands at the same place of its page in both documents. */
const isInSamePlace = ({ left, right }: SharedCell) =>
  left.page === right.page && left.box.every((edge, index) => Math.abs(edge - right.box[index]) < left.em)

/** The fewest cells without which nothing clashes: always the one that clashes with the most. */
export function findCulprits(
  cells: readonly SharedCell[],
  clashesOf: (cell: SharedCell) => SharedCell[],
  mayMove: (cell: SharedCell) => boolean = () => true,
): SharedCell[] {
  const open = new Map<SharedCell, Set<SharedCell>>()
  const add = (cell: SharedCell, other: SharedCell) => {
    const own = open.get(cell)
    if (own) own.add(other)
    else open.set(cell, new Set([other]))
  }
  for (const cell of cells.filter(mayMove)) {
    for (const other of clashesOf(cell)) {
      add(cell, other)
      add(other, cell)
    }
  }
  for (const cell of open.keys()) if (!mayMove(cell)) open.delete(cell)
  const culprits: SharedCell[] = []
  while (open.size > 0) {
    // a label names its row, and an empty box only its place: of two cells it is the other one that has moved
    const [[worst, others]] = orderBy(
      [...open],
      [([, own]) => own.size, ([{ tokens }]) => !isPicture(tokens.left[0]), ([{ left }]) => left.box[0]],
      ['desc', 'desc', 'desc'],
    )
    if (others.size === 0) break
    for (const other of others) open.get(other)?.delete(worst)
    open.delete(worst)
    culprits.push(worst)
  }
  return culprits
}

/**
 * The cells that stand in another row or column than in the other document, while those around them don't. `writing` is there
 * if the order in which the documents were written tells something.
 */
export function findMovedCells(
  cells: readonly SharedCell[],
  isProse: (cell: SharedCell) => boolean,
  writing?: Writing,
): SharedCell[] {
  const areAlike = areSetAlike(cells)
  const mayMove = (cell: SharedCell) => !areAlike || !isInSamePlace(cell)
  const isHeld = (cell: SharedCell) => writing?.isHeld(cell) ?? false
  const isFlowing = (cell: SharedCell) => isProse(cell) || (writing?.isReflowed(cell) ?? false)
  // running text is only set otherwise where it stands elsewhere
  const hasPlace = (cell: SharedCell) => !mayMove(cell) || !isFlowing(cell)
  // in another design, two blocks side by side have their lines at other heights
  const areInRow = areAlike ? areLevel : areOnLine
  const tables = new SharedTables(cells, isFlowing)
  // a heading goes down with its text, past the lines of the next column
  const rowsNear = (cell: SharedCell) =>
    writing?.isHeading(cell, isProse) ? tables.near(cell).filter((other) => !isProse(other)) : tables.near(cell)
  const inOtherRow = findCulprits(
    cells,
    (cell) => rowClashes(cell, rowsNear(cell), hasPlace, isHeld, areInRow),
    mayMove,
  )
  const inOtherColumn = findCulprits(cells, (cell) => columnClashes(cell, tables, areAlike), mayMove)
  // a column that stands elsewhere as a whole is only set so
  const keepsColumn = (cell: SharedCell) =>
    tables.near(cell).some((other) => !inOtherColumn.includes(other) && keepAligned(cell, other))
  const outOfPlace = areAlike
    ? findOutOfPlace(
        cells.filter((cell) => mayMove(cell) && !isFlowing(cell)),
        tables,
      )
    : []
  const belowOtherHead = cells.filter(
    (cell) => isFlowing(cell) && mayMove(cell) && isBelowOtherHead(cell, tables, isHeld),
  )
  return [
    ...new Set([
      ...inOtherRow,
      ...inOtherColumn.filter((cell) => !keepsColumn(cell)),
      ...outOfPlace,
      ...belowOtherHead,
    ]),
  ]
}
