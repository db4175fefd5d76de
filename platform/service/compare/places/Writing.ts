import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { minBy } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import type { Token } from '../../documents/Token'
import { type SharedCell, SIDES } from './findSharedCells'
import { heightTo, isBeside, sideTo } from './Place'

/** In cells: so far before and behind one the order is looked at. */
const REACH = 12
/** Of the cells that have another one on their right: so many are followed by that where a document was written row by row. */
const LEAST_BY_ROW = 0.5
/** In points: two prints have a heading so exactly at one distance from its text. A browser sets lines to whole pixels. */
const SAME_DISTANCE = 1
/** In cells: a heading's text is one of so many behind it, since the numbers of both may stand apart from their words. */
const NUMBERED = 3

/** In which order two documents have the cells that they share. */
export class Writing {
  #reflowed: Set<SharedCell> | undefined
  readonly #orders: Record<Side, { list: SharedCell[]; placeOf: Map<SharedCell, number> }>

  constructor(texts: Record<Side, readonly Token[]>, cells: readonly SharedCell[]) {
    const orderOf = (side: Side) => {
      const places = new Map(texts[side].map((token, place) => [token, place]))
      const list = cells.toSorted((a, b) => (places.get(a.tokens[side][0]) ?? 0) - (places.get(b.tokens[side][0]) ?? 0))
      return { list, placeOf: new Map(list.map((cell, place) => [cell, place])) }
    }
    this.#orders = { left: orderOf('left'), right: orderOf('right') }
  }

  #neighboursOf(cell: SharedCell, side: Side): SharedCell[] {
    const { list, placeOf } = this.#orders[side]
    const place = placeOf.get(cell) ?? 0
    return [list[place - 1], list[place + 1]].filter((other) => other && isBeside(cell[side], other[side]))
  }

  /** Whether both documents have a cell in one row with another one that was written right before or behind it. */
  isHeld(cell: SharedCell): boolean {
    const right = this.#neighboursOf(cell, 'right')
    return this.#neighboursOf(cell, 'left').some((other) => right.includes(other))
  }

  /** Whether a cell keeps its distance to the running text that was written behind it and stands below, as a heading does. */
  isHeading(cell: SharedCell, isProse: (cell: SharedCell) => boolean): boolean {
    const [left, right] = SIDES.map((side) => {
      const { list, placeOf } = this.#orders[side]
      const place = placeOf.get(cell) ?? 0
      const text = list
        .slice(place + 1, place + 1 + NUMBERED)
        .find((own) => heightTo(own[side], cell[side]) === 1 && sideTo(own[side], cell[side]) === 0)
      return text && isProse(text) ? text[side].box[1] - cell[side].box[1] : Number.NaN
    })
    return Math.abs(left - right) < SAME_DISTANCE
  }

  /**
   * How a reader gets to a cell from the one that was written before it: further right, down, or to the head of another
   * column. What stands above that in the same column, or both further right and down, was put there out of turn.
   */
  #stepTo(cell: SharedCell, side: Side): 'across' | 'down' | 'column' | 'back' | undefined {
    const before = this.#before(cell, side)
    if (!before) return undefined
    const at = sideTo(cell[side], before[side])
    if (isBeside(cell[side], before[side])) return at === -1 ? 'back' : 'across'
    if (heightTo(cell[side], before[side]) === 1) return at === 1 ? 'back' : 'down'
    return at === 0 ? 'back' : 'column'
  }

  /** What was written shortly before and behind a cell, with that. */
  #around(cell: SharedCell, side: Side): SharedCell[] {
    const { list, placeOf } = this.#orders[side]
    const place = placeOf.get(cell) ?? 0
    return list.slice(Math.max(0, place - REACH), place + REACH)
  }

  #before(cell: SharedCell, side: Side): SharedCell | undefined {
    const { list, placeOf } = this.#orders[side]
    return list[(placeOf.get(cell) ?? 0) - 1]
  }

  /** The cells of texts that are broken elsewhere: options in a line or below each other, lists in two or three columns. */
  #findReflowed(): Set<SharedCell> {
    const isNext = (cell: SharedCell) => this.#before(cell, 'left') === this.#before(cell, 'right')
    const stepsTo = (cell: SharedCell) => SIDES.map((side) => this.#stepTo(cell, side))
    const hasOtherStep = (cell: SharedCell, step: 'down' | 'back') => {
      const [left, right] = stepsTo(cell)
      return left !== right && [left, right].includes(step)
    }
    const isInRow = (cell: SharedCell) => stepsTo(cell).every((step) => step === 'across')
    const flows = splitBefore(this.#orders.left.list, (cell) => !isNext(cell) || isInRow(cell)).map((flow) =>
      flow.filter((cell) => !isInRow(cell)),
    )
    const isReflowed = (flow: readonly SharedCell[]) => {
      const isBroken = flow.some((cell) => isNext(cell) && hasOtherStep(cell, 'down'))
      return isBroken && !flow.some((cell) => hasOtherStep(cell, 'back'))
    }
    return new Set(flows.filter(isReflowed).flat())
  }

  isReflowed(cell: SharedCell): boolean {
    this.#reflowed ??= this.#findReflowed()
    return this.#reflowed.has(cell)
  }

  /** Whether the rows around a cell were written one after the other in both documents, and not, say, column by column. */
  isByRow(cell: SharedCell): boolean {
    return SIDES.every((side) => {
      const { placeOf } = this.#orders[side]
      const around = this.#around(cell, side)
      const rightOf = (own: SharedCell) =>
        minBy(
          around.filter((other) => isBeside(own[side], other[side]) && sideTo(own[side], other[side]) === -1),
          (other) => other[side].box[0],
        )
      const steps = around.flatMap((own) => {
        const next = rightOf(own)
        return next ? [(placeOf.get(next) ?? 0) - (placeOf.get(own) ?? 0)] : []
      })
      return steps.filter((step) => step === 1).length >= LEAST_BY_ROW * steps.length
    })
  }
}
