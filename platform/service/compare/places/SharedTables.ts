import { centerY } from '@platform/pdf-engine/layout/boxes'
import { minBy } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import { type SharedCell, SIDES } from './findSharedCells'
import { heightTo, isBeside, isNextWord, sideTo } from './Place'

/** In cells: a table's rows are looked at so far above and below one. */
const REACH = 40

/** How two cells stand to each other in both documents: -1, 0 or 1 from the left. */
export const sidesOf = (cell: SharedCell, other: SharedCell) =>
  SIDES.map((side) => sideTo(cell[side], other[side]) ?? 0)

/** The tables that two documents have in common, as far as the places of their cells tell. */
export class SharedTables {
  readonly #orders: Record<Side, Map<SharedCell, number>>
  readonly #lists: Record<Side, SharedCell[]>
  readonly #hasColumn = new Map<SharedCell, boolean>()
  /** For each cell the nearest one before it that is no running text. */
  readonly #entryBefore = new Map<SharedCell, SharedCell | undefined>()
  readonly #near = new Map<SharedCell, readonly SharedCell[]>()
  readonly #mates = new Map<SharedCell, SharedCell[]>()

  constructor(
    cells: readonly SharedCell[],
    readonly isFlowing: (cell: SharedCell) => boolean,
  ) {
    const sorted = (side: Side) =>
      cells.toSorted(
        (a, b) =>
          a[side].page - b[side].page || a[side].area - b[side].area || centerY(a[side].box) - centerY(b[side].box),
      )
    this.#lists = { left: sorted('left'), right: sorted('right') }
    const ordersOf = (list: SharedCell[]) => new Map(list.map((cell, order) => [cell, order]))
    this.#orders = { left: ordersOf(this.#lists.left), right: ordersOf(this.#lists.right) }
    let entry: SharedCell | undefined
    for (const cell of this.#lists.left) {
      this.#entryBefore.set(cell, entry)
      if (!isFlowing(cell)) entry = cell
    }
  }

  /** The cells that stand shortly above, beside and below one in either document. */
  near(cell: SharedCell): readonly SharedCell[] {
    const known = this.#near.get(cell)
    if (known) return known
    const around = new Set<SharedCell>()
    for (const side of SIDES) {
      const order = this.#orders[side].get(cell) ?? 0
      const list = this.#lists[side]
      for (let at = Math.max(0, order - REACH); at <= order + REACH && at < list.length; at++) around.add(list[at])
    }
    around.delete(cell)
    const near = [...around]
    this.#near.set(cell, near)
    return near
  }

  /** The cells that stand beside one in both documents. */
  matesOf(cell: SharedCell): SharedCell[] {
    const known = this.#mates.get(cell)
    if (known) return known
    const mates = this.near(cell).filter((other) => SIDES.every((side) => isBeside(cell[side], other[side])))
    this.#mates.set(cell, mates)
    return mates
  }

  /** Whether a cell reaches over several entries of the row that is nearest to it. */
  goesOverColumns(cell: SharedCell): boolean {
    return SIDES.some((side) => {
      const rows = this.rowsAround(cell)
      const nearest = minBy(rows, (other) => Math.abs(centerY(other[side].box) - centerY(cell[side].box)))
      if (!nearest) return false
      const row = [nearest, ...this.matesOf(nearest)]
      return row.filter((other) => sideTo(cell[side], other[side]) === 0).length > 1
    })
  }

  /** Whether a cell has a place of its own: it is no running text, and follows no other one as a word does. */
  hasColumn(cell: SharedCell): boolean {
    const known = this.#hasColumn.get(cell)
    if (known !== undefined) return known
    const hasOwn = this.#findColumn(cell)
    this.#hasColumn.set(cell, hasOwn)
    return hasOwn
  }

  /** Whether a cell stands as close behind another one as a word does. */
  follows(cell: SharedCell, other: SharedCell, side: Side): boolean {
    return isNextWord(cell[side], other[side])
  }

  #findColumn(cell: SharedCell): boolean {
    const followsAnother = SIDES.some((side) => this.near(cell).some((other) => this.follows(cell, other, side)))
    return !this.isFlowing(cell) && !followsAnother && !this.goesOverColumns(cell)
  }

  /** The cells of the rows above and below one. What has nothing beside it is a line of text between these. */
  rowsAround(cell: SharedCell): SharedCell[] {
    return this.near(cell).filter(
      (other) => this.matesOf(other).length > 0 && !SIDES.some((side) => isBeside(cell[side], other[side])),
    )
  }

  /** Whether a line of text stands between two cells. */
  isPartedFrom(cell: SharedCell, other: SharedCell): boolean {
    return this.near(cell).some(
      (text) =>
        this.matesOf(text).length === 0 &&
        SIDES.some((side) => heightTo(text[side], cell[side]) * heightTo(text[side], other[side]) === -1),
    )
  }

  /** Whether a cell stands in the first row of a table. */
  isHead(cell: SharedCell): boolean {
    return SIDES.every((side) => {
      const list = this.#lists[side]
      let order = (this.#orders[side].get(cell) ?? 0) - 1
      while (order >= 0 && isBeside(cell[side], list[order][side])) order--
      const above: SharedCell | undefined = list[order]
      return !above || this.matesOf(above).length === 0
    })
  }

  /** Whether a cell stands below another one in the first row of a table, with nothing in between. */
  isHeadOf(cell: SharedCell, head: SharedCell, side: Side): boolean {
    const isBetween = (other: SharedCell) =>
      sideTo(cell[side], other[side]) === 0 &&
      heightTo(cell[side], other[side]) === 1 &&
      heightTo(other[side], head[side]) === 1
    return heightTo(cell[side], head[side]) === 1 && this.isHead(head) && !this.near(cell).some(isBetween)
  }

  /** What stands nearest above running text, if that is the first row of a table. */
  headOf(text: SharedCell): SharedCell | undefined {
    let above = this.#entryBefore.get(text)
    while (above && heightTo(text.left, above.left) !== 1) above = this.#entryBefore.get(above)
    return above && this.isHead(above) ? above : undefined
  }

  /** Whether two cells stand in rows whose other cells keep their sides: then these are rows of one table. */
  areInTable(cell: SharedCell, other: SharedCell): boolean {
    const row = [other, ...this.matesOf(other)]
    return this.matesOf(cell).every((mate) =>
      row.every((own) => {
        const [left, right] = sidesOf(mate, own)
        return left === right
      }),
    )
  }
}
