import { type Cell, type Passage, tokensOf } from '../../documents/Passage'
import { keyOf, type Token } from '../../documents/Token'
import { findEdits } from '../describe/findEdits'
import type { Counterparts } from './Counterparts'
import { gramsOfPassages, numberOf } from './matchPassages'
import { sharedGrams } from './similarity'

/** This many pairs of words do not turn up in the neighbouring paragraph by chance. */
const LEAST_MOVED = 6
/** So much of a passage that is too short for that. */
const SHARE_OF_SHORT = 0.6
/** A pair looks past a passage that is new, or too short to tell, for the rest of its text. */
const MOST_AT_ONCE = 2

const shared = ({ left, right }: Counterparts) => sharedGrams(gramsOfPassages(left), gramsOfPassages(right))
const isOneSided = ({ left, right }: Counterparts) => left.length === 0 || right.length === 0
const isRow = ({ kind }: Passage) => kind === 'row'

const pageOf = (token?: Token) => token?.chars[0]?.page

/** Whether rows stand on several pages: only the end of a page cuts a row in two. */
const spansPages = (rows: Passage[]) => new Set(tokensOf(rows).map(pageOf)).size > 1

/** Whether the file states where a row begins, or lines show it. */
const isCertain = ({ table }: Passage) => table?.node !== undefined || table?.isGrid

/** Whether nothing parts the rows of two pairs but the end of a page, which may have cut one row. */
const mayBeCut = (a: Counterparts, b: Counterparts) =>
  (['left', 'right'] as const).every((side) => {
    const [last, next] = [a[side].at(-1), b[side].at(0)]
    return !last || !next || pageOf(last.tokens.at(-1)) !== pageOf(next.tokens.at(0))
  })

const join = (a: Counterparts, b: Counterparts) => ({ left: [...a.left, ...b.left], right: [...a.right, ...b.right] })
const editsOf = ({ left, right }: Counterparts) => findEdits(tokensOf(left), tokensOf(right))

/** One column of some rows: each of them with that cell alone. */
function inColumn({ left, right }: Counterparts, column: number): Counterparts {
  const only = (row: Passage) => {
    const cells = row.cells?.slice(column, column + 1) ?? []
    return { ...row, cells, tokens: tokensOf(cells) }
  }
  return { left: left.map(only), right: right.map(only) }
}

/**
 * Whether running text went from row to row in each column, so that what stands side by side still does. That is a
 * change, but where a PDF's rows begin may only be guessed.
 */
function moveTogether(a: Counterparts, b: Counterparts): boolean {
  const both = join(a, b)
  const rows = [...both.left, ...both.right]
  const [{ cells = [] }] = rows
  const isProse = ({ tokens }: Cell) => tokens.length >= LEAST_MOVED
  if (!rows.every((row) => row.cells?.length === cells.length && row.cells.every(isProse))) return false
  return cells.every((_, column) => {
    const [own, first, second] = [both, a, b].map((pair) => shared(inColumn(pair, column)))
    return own - first - second >= LEAST_MOVED
  })
}

const isRenumbered = ({ left: [a], right: [b] }: Counterparts) =>
  Boolean(a?.numbering && b?.numbering) && !isRow(a) && numberOf(a) !== numberOf(b)

/** Where a clause is new or gone, each one behind it takes the number of its neighbour: no text went there. */
function withoutNumbers(pairs: Counterparts[]): Counterparts[] {
  if (!pairs.some(isRenumbered)) return pairs
  const bare = (passage: Passage) =>
    isRow(passage) ? passage : { ...passage, tokens: passage.tokens.slice(passage.numbering), numbering: 0 }
  return pairs.map(({ left, right }) => ({ left: left.map(bare), right: right.map(bare) }))
}

/** True when text went from one to the other: the same words were broken into passages differently. */
function belongTogether(...pairs: [Counterparts, Counterparts]): boolean {
  const [a, b] = withoutNumbers(pairs)
  const both = join(a, b)
  if (isOneSided(both)) return false
  const rows = [...both.left, ...both.right]
  const areRows = rows.every(isRow)
  if (areRows && rows.every(isCertain) && !mayBeCut(a, b)) return false
  if (areRows && !spansPages(both.left) && !spansPages(both.right)) return moveTogether(a, b)
  const moved = shared(both) - shared(a) - shared(b)
  if (moved >= LEAST_MOVED || moved < 1) return moved > 0
  if (isOneSided(a) || isOneSided(b)) {
    return moved >= SHARE_OF_SHORT * Math.min(...[a, b].map(({ left, right }) => tokensOf([...left, ...right]).length))
  }
  // A word went from the end of one to the start of the other. Between rows that is a change: it may be an amount.
  return !areRows && editsOf(both).length <= editsOf(a).length + editsOf(b).length - 2
}

/** Lets a pair take from the unpaired passages before or behind it those that are its own beginning or end. */
export function takeFragments(pair: Counterparts, gap: Counterparts, where: 'before' | 'behind'): void {
  for (const side of ['left', 'right'] as const) {
    for (let count = 1; count <= Math.min(MOST_AT_ONCE, gap[side].length); count++) {
      const start = where === 'before' ? gap[side].length - count : 0
      const fragment = { left: [], right: [], [side]: gap[side].slice(start, start + count) }
      const [first, second] = where === 'before' ? [fragment, pair] : [pair, fragment]
      if (!belongTogether(first, second)) continue
      Object.assign(pair, join(first, second))
      gap[side].splice(start, count)
      count = 0
    }
  }
}

const textsOf = ({ cells = [] }: Passage) => cells.map(({ tokens }) => tokens.map(keyOf).join(' '))

/**
 * Rows that were joined, one by one again where each has a cell of its counterpart: then these are entries, and a text went
 * from one to the other. The rest of a row that a page cuts has none.
 */
function partEntries(pair: Counterparts): Counterparts[] {
  const { left, right } = pair
  const isEntry = (row: Passage, index: number) => {
    const texts = right[index] ? textsOf(right[index]) : []
    return textsOf(row).some((text, column) => text !== '' && text === texts[column])
  }
  if (left.length < 2 || left.length !== right.length || !left.every(isEntry)) return [pair]
  return left.map((row, index) => ({ left: [row], right: [right[index]] }))
}

/** Joins neighbouring pairs between which text has moved, so that a break in another place is no difference. */
export function joinRebroken(pairs: Counterparts[]): Counterparts[] {
  const joined: Counterparts[] = []
  for (let current of pairs) {
    for (let last = joined.at(-1); last && belongTogether(last, current); last = joined.at(-1)) {
      current = join(last, current)
      joined.pop()
    }
    joined.push(current)
  }
  const untouched = new Set(pairs)
  return joined.flatMap((pair) => (untouched.has(pair) ? [pair] : partEntries(pair)))
}
