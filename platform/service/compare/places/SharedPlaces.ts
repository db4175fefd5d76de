import { centerX } from '@platform/pdf-engine/layout/boxes'
import { groupBy } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import { keyOf, type Token } from '../../documents/Token'
import { findSharedCells, type Match, type SharedCell, SIDES } from './findSharedCells'
import { areAligned, heightTo, isBeside, isMergedOver, mayBeBeside, type Place, sideTo } from './Place'
import type { PlacedWord } from './placeWords'
import { ReadingSteps } from './ReadingSteps'

/** In cells: so far before and behind one its neighbours are looked at. Further away another table may stand. */
const REACH = 40
/** In cells: what stands in one row is so near. */
const ROW = 12
/** In em: the boxes of lines below each other may have so much in common. */
const OVERLAP = 0.25
/** Exchanging two equal cells may let others find their places. */
const MOST_ROUNDS = 5
/** Of their clashes: no more remain where it was right. A list that is broken elsewhere has nearly as many either way. */
const FEWER = 0.75

/** Words or a year, but no amount and no tick. */
const NAME = /\p{L}|^\d{1,4}$/u

const textOf = ({ tokens }: SharedCell) => tokens.left.map(keyOf).join(' ')

const areBeside = (a: SharedCell, b: SharedCell) => SIDES.every((side) => isBeside(a[side], b[side]))

/** Whether a cell stands as far from the edge of its page as in the other document: both are set alike. */
const hasStayed = ({ left, right }: SharedCell) => Math.abs(centerX(left.box) - centerX(right.box)) < left.em

/**
 * Whether a cell stands above or below another one in one document only, and there has left a cell beside that: it has
 * changed its column, however its texts are aligned.
 */
function hasChanged(cell: SharedCell, other: SharedCell, shifted: readonly SharedCell[]): boolean {
  const overlaps = (own: SharedCell, side: Side) => sideTo(cell[side], own[side]) === 0
  return SIDES.some(
    (side) =>
      overlaps(other, side) &&
      shifted.some((mate) => !overlaps(mate, side) && (areBeside(mate, other) || [mate, other].every(hasStayed))),
  )
}

/** Whether there is room for a place between two others that stand below each other. */
function liesBetween({ page, box, em }: Place, above: Place, below: Place): boolean {
  const isOnPage = page === above.page && page === below.page
  return isOnPage && box[1] > above.box[3] - OVERLAP * em && box[3] < below.box[1] + OVERLAP * em
}

/** What two documents have in common, by its places in both. */
export class SharedPlaces {
  readonly cells: readonly SharedCell[]
  readonly reading: ReadingSteps
  readonly #cellOf = new Map<Token, SharedCell>()
  /** The cells as they stand in each document from the top, and where each is in that list. */
  readonly #lists: [SharedCell[], SharedCell[]]
  readonly #orders = new Map<Place, number>()

  constructor(
    words: { left: readonly PlacedWord[]; right: readonly PlacedWord[] },
    matches: readonly Match[],
    isText: boolean,
  ) {
    this.cells = findSharedCells(words, matches, isText)
    const listOf = (side: Side) =>
      this.cells.toSorted(
        ({ [side]: a }, { [side]: b }) =>
          a.page - b.page || a.area - b.area || a.box[1] - b.box[1] || a.box[0] - b.box[0],
      )
    this.#lists = [listOf('left'), listOf('right')]
    for (const [at, side] of SIDES.entries()) {
      for (const [order, cell] of this.#lists[at].entries()) this.#orders.set(cell[side], order)
    }
    this.#exchangeEqualCells()
    for (const cell of this.cells) {
      for (const token of [...cell.tokens.left, ...cell.tokens.right]) this.#cellOf.set(token, cell)
    }
    this.reading = new ReadingSteps(words, this.#cellOf)
  }

  cellOf(token: Token): SharedCell | undefined {
    return this.#cellOf.get(token)
  }

  /** The cells that stand beside one in a document. */
  matesOf(cell: SharedCell, side: Side): SharedCell[] {
    return this.#near(cell, side, ROW).filter((other) => isBeside(cell[side], other[side]))
  }

  /** The cells that stand in one column with this one in both documents. */
  columnOf(cell: SharedCell): SharedCell[] {
    return this.#neighboursOf(cell).filter((other) => SIDES.every((side) => areAligned(cell[side], other[side])))
  }

  /** Whether a row of others lies between a cell and the next one above it in its column, in one document only. */
  hasNewGap(cell: SharedCell): boolean {
    const above = SIDES.map((side) => this.#linksOf(cell, side).above)
    if (!above[0] || above[0] !== above[1]) return false
    const [left, right] = SIDES.map((side) =>
      this.#near(cell, side, REACH).some((other) => liesBetween(other[side], above[0][side], cell[side])),
    )
    return left !== right
  }

  /** Whether a cell stands among the same ones in both documents, some cells that have moved themselves left out. */
  isInPlace(cell: SharedCell, moved: ReadonlySet<SharedCell>): boolean {
    const neighbours = this.#neighboursOf(cell).filter((other) => !moved.has(other))
    if (neighbours.some((other) => this.#isInOtherRow(cell, other))) return false
    const shifted = neighbours.filter((other) => !areBeside(cell, other) && this.#isShifted(cell, other))
    const mayReachFurther = (other: SharedCell) => !this.#hasMates(cell) || this.#isHead(cell) !== this.#isHead(other)
    return shifted.every((other) => mayReachFurther(other) && !hasChanged(cell, other, shifted))
  }

  /** The cells that stand in one row, or in one column, with this one in one document only. */
  clashesOf(cell: SharedCell): { rows: SharedCell[]; columns: SharedCell[] } {
    const neighbours = this.#neighboursOf(cell)
    const rows = neighbours.filter((other) => this.#isInOtherRow(cell, other))
    const shifted = neighbours.filter((other) => !rows.includes(other) && this.#isShifted(cell, other))
    const columns = shifted.filter((other) => {
      if (hasChanged(cell, other, shifted)) return true
      // prose, which stands alone, may be aligned with anything, and a head may stand at the other end of its column
      if (!this.#hasMates(cell) || this.#isHead(cell) !== this.#isHead(other)) return false
      const [left, right] = SIDES.map((side) => sideTo(cell[side], other[side]) ?? 0)
      return left * right < 0 || SIDES.some((side) => areAligned(cell[side], other[side]))
    })
    return { rows, columns }
  }

  /** Cells of which some neighbour is another one in the other document. Only around these can anything have moved. */
  findUnsettled(): Set<SharedCell> {
    const unsettled = new Set<SharedCell>()
    for (const cell of this.cells) {
      const [left, right] = SIDES.map((side) => this.#linksOf(cell, side))
      const isSettled = left.above === right.above && left.before === right.before
      if (isSettled && (left.end !== right.end || left.sideToEnd === right.sideToEnd)) continue
      for (const own of [cell, left.above, right.above, left.before, right.before, left.end])
        if (own) unsettled.add(own)
    }
    return unsettled
  }

  /** The next cell above one, the next one on its left, and the one that ends the row above, with its side. */
  #linksOf(cell: SharedCell, side: Side) {
    const list = this.#lists[SIDES.indexOf(side)]
    const own = this.#orders.get(cell[side]) ?? 0
    const place = cell[side]
    let [above, before, end]: (SharedCell | undefined)[] = []
    for (let order = own - 1; order >= 0 && order >= own - REACH && !(above && order < own - ROW); order--) {
      const other = list[order]
      const height = heightTo(place, other[side])
      if (height === 0 && sideTo(place, other[side]) === 1 && !(before && before[side].box[0] > other[side].box[0]))
        before = other
      if (height !== 0) end ??= other
      if (height !== 0 && !above && (sideTo(place, other[side]) ?? 0) === 0) above = other
    }
    return { above, before, end, sideToEnd: end && sideTo(place, end[side]) }
  }

  #near(cell: SharedCell, side: Side, reach: number): SharedCell[] {
    const order = this.#orders.get(cell[side]) ?? 0
    return this.#lists[SIDES.indexOf(side)]
      .slice(Math.max(0, order - reach), order + reach + 1)
      .filter((other) => other !== cell)
  }

  #neighboursOf(cell: SharedCell): SharedCell[] {
    return [...new Set(SIDES.flatMap((side) => this.#near(cell, side, REACH)))]
  }

  #isInOtherRow(cell: SharedCell, other: SharedCell): boolean {
    const height = heightTo(cell.left, other.left)
    if (height !== heightTo(cell.right, other.right)) {
      const apart = height === 0 ? 'right' : 'left'
      return !mayBeBeside(cell[apart], other[apart])
    }
    return height === 0 && this.#isShifted(cell, other)
  }

  /** Whether a cell stands on another side of one in a table than in the other document, or no longer in its column. */
  #isShifted(cell: SharedCell, other: SharedCell): boolean {
    const [left, right] = SIDES.map((side) => sideTo(cell[side], other[side]))
    if (left === right || left === undefined || right === undefined || !this.#hasMates(other)) return false
    return !SIDES.some((side) => isMergedOver(cell[side], other[side]))
  }

  #hasMates(cell: SharedCell): boolean {
    return SIDES.every((side) => this.matesOf(cell, side).length > 0)
  }

  /** Whether a cell may name its column: it says so, and no other row of its table stands above it. */
  #isHead(cell: SharedCell): boolean {
    if (!NAME.test(textOf(cell))) return false
    return SIDES.every((side) => {
      const above = this.#near(cell, side, ROW).findLast((other) => heightTo(other[side], cell[side]) < 0)
      return !above || this.matesOf(above, side).length === 0
    })
  }

  /** Of cells with the same text it is only guessed which one stands for which. */
  #exchangeEqualCells() {
    const countClashes = (cell: SharedCell) => {
      const { rows, columns } = this.clashesOf(cell)
      return rows.length + columns.length
    }
    const exchange = (a: SharedCell, b: SharedCell) => {
      ;[a.right, b.right] = [b.right, a.right]
      ;[a.tokens.right, b.tokens.right] = [b.tokens.right, a.tokens.right]
      const [, list] = this.#lists
      for (const cell of [a, b]) list[this.#orders.get(cell.right) ?? 0] = cell
    }
    const clashing = [...this.findUnsettled()].filter((cell) => countClashes(cell) > 0)
    const groups = Object.values(groupBy(clashing, textOf))
    for (let round = 0, isBetter = true; isBetter && round < MOST_ROUNDS; round++) {
      isBetter = false
      for (const group of groups) {
        for (const [index, cell] of group.entries()) {
          for (const other of group.slice(index + 1, index + ROW)) {
            const count = countClashes(cell) + countClashes(other)
            if (count === 0) continue
            exchange(cell, other)
            if (countClashes(cell) + countClashes(other) < FEWER * count) isBetter = true
            else exchange(cell, other)
          }
        }
      }
    }
  }
}
