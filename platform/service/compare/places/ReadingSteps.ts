import type { Side } from '@/session/protocol/DiffRecord'
import type { Token } from '../../documents/Token'
import { type SharedCell, SIDES } from './findSharedCells'
import { areAligned, isBeside, sideTo } from './Place'

/** In words: more than the cells of a table usually have. */
const LONG = 8
// In em.
/** Room for a line. */
const LINE = 0.9
/** A cell that stands nearer to the one before it goes on in its line. */
const WORD_SPACE = 0.8
/** The lines of a text begin so near below each other, whatever its measure. */
const INDENT = 2

/**
 * How a reader gets from one shared cell to the next, where both documents have them in the same order. Running text may be
 * broken anywhere, so that its lines stand elsewhere without having moved.
 */
export class ReadingSteps {
  /** The cell that is read before another one in both documents, and the other way round. */
  readonly #before = new Map<SharedCell, SharedCell>()
  readonly #after = new Map<SharedCell, SharedCell>()

  /** `words` as they are read. */
  constructor(words: Record<Side, readonly { token: Token }[]>, cellOf: ReadonlyMap<Token, SharedCell>) {
    const [left, right] = SIDES.map((side) => {
      const before = new Map<SharedCell, SharedCell>()
      let last: SharedCell | undefined
      for (const { token } of words[side]) {
        const cell = cellOf.get(token)
        if (!cell || cell === last) continue
        if (last && !before.has(cell)) before.set(cell, last)
        last = cell
      }
      return before
    })
    for (const [cell, before] of left) {
      if (right.get(cell) !== before) continue
      this.#before.set(cell, before)
      this.#after.set(before, cell)
    }
  }

  /**
   * Whether a cell is part of running text, which may be broken anywhere: in both documents it is read behind the same one,
   * and stands right below it or where a column or page begins, or the same one goes on right below it.
   */
  isInFlow(cell: SharedCell): boolean {
    const after = this.#after.get(cell)
    const hasBelow = after !== undefined && SIDES.every((side) => this.#stepTo(after, side) === 'down')
    return this.#goesOn(cell) || (hasBelow && this.#goesOn(after))
  }

  /** Whether a cell may be the end of a long text above it. */
  mayEndText(cell: SharedCell): boolean {
    const before = this.#before.get(cell)
    return (
      before !== undefined &&
      before.tokens.left.length >= LONG &&
      SIDES.some((side) => this.#stepTo(cell, side) === 'down')
    )
  }

  #goesOn(cell: SharedCell): boolean {
    const before = this.#before.get(cell)
    const [left, right] = SIDES.map((side) => this.#stepTo(cell, side))
    if (!before || !left || !right || left === 'across' || right === 'across') return false
    if (left !== 'down' || right !== 'down') return left !== right
    const gaps = SIDES.map((side) => (cell[side].box[1] - before[side].box[3]) / cell[side].em)
    const indents = SIDES.map((side) => (cell[side].box[0] - before[side].box[0]) / cell[side].em)
    const isIndentedAlike =
      Math.abs(indents[0] - indents[1]) < INDENT || SIDES.every((side) => areAligned(cell[side], before[side]))
    const isBelow = SIDES.every((side) => sideTo(cell[side], before[side]) === 0)
    return isBelow && isIndentedAlike && Math.abs(gaps[0] - gaps[1]) < LINE
  }

  /** How a reader goes on to a cell from the one before it. Undefined where that is another one in the other document. */
  #stepTo(cell: SharedCell, side: Side): 'across' | 'down' | 'column' | 'page' | undefined {
    const before = this.#before.get(cell)
    if (!before) return undefined
    const [own, last] = [cell[side], before[side]]
    if (own.page !== last.page) return 'page'
    if (isBeside(own, last) && own.box[0] > last.box[2] + WORD_SPACE * own.em) return 'across'
    return own.box[1] < last.box[1] ? 'column' : 'down'
  }

  /** Whether a text that reads alike goes on in the next column, or on the next page, in one of the documents only. */
  isRebroken(cell: SharedCell): boolean {
    const before = this.#before.get(cell)
    const steps = SIDES.map((side) => this.#stepTo(cell, side))
    if (!before || !steps.includes('down')) return false
    // where one reads across and the other down, the text itself is another one
    const isAcross = SIDES.map((side) => this.#stepTo(before, side) === 'across')
    if (isAcross[0] !== isAcross[1]) return false
    const isMoved = SIDES.some((side) => sideTo(cell[side], before[side]) !== 0)
    return (
      steps.includes('column') ||
      (steps.includes('page') && isMoved && SIDES.some((side) => sideTo(cell[side], before[side]) === 0))
    )
  }

  /** Whether lines below each other in one document stand on two pages in the other: a row may be cut between them. */
  isTorn(cell: SharedCell): boolean {
    const before = this.#before.get(cell)
    if (!before) return false
    const isOnPage = SIDES.map((side) => cell[side].page === before[side].page)
    return isOnPage[0] !== isOnPage[1] && SIDES.every((side) => sideTo(cell[side], before[side]) === 0)
  }
}
