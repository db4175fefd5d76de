import { CHINESE_ORDINAL } from '@platform/pdf-engine/text/clauseSigns'
import type { Passage } from '../../documents/Passage'
import { isFiller, keyOf, type Token } from '../../documents/Token'
import type { Counterparts } from './Counterparts'
import type { MayPair } from './findTablesApart'
import { heaviestChain, type Match } from './heaviestChain'
import { type Grams, gramsOf, sharedGrams } from './similarity'

const LEAST_SIMILARITY = 0.35
/** In pairs of words, its start and its end among them: a name of two words. */
const SHORTEST_WHOLE = 3
/** In words. A clause is numbered somewhere among its first ones: "SECTION 5.1", "Art. V", "§ 5", "条款五". */
const LONGEST_LABEL = 3
/** Nothing else may differ there: three words may be a whole subject in Chinese. */
const NUMBER = new RegExp(`\\p{N}|^(${CHINESE_ORDINAL}|[ivxlc]+|[a-z])$`, 'iu')
/** In words. "ARTICLE V" by itself stands above another text once an article was put in before it. */
const SHORTEST_ANCHOR = 8
/** Bounds the work on unrelated or repetitive documents: about so many pairs are weighed at a time. */
export const MOST_PAIRS = 60_000
/** However long the lists, a passage is tried against so many on either side of where it is expected. */
const LEAST_REACH = 20

/** What a passage is matched by: its words without its number, since it stays itself when the ones before it are renumbered. */
export function matchedBy({ kind, tokens, numbering, cells = [{ tokens }] }: Passage): string {
  const words = cells.map((cell, column) =>
    cell.tokens
      .slice(column === 0 ? numbering : 0)
      .map(keyOf)
      .join(' '),
  )
  return (numbering && kind !== 'row' ? '#' : '') + words.join('\t')
}

const isNumber = ({ text }: Token) => NUMBER.test(text)

/** What tells by itself where a passage belongs, if anything does: it stays when clauses are put in or struck out. */
function anchoredBy(passage: Passage): string | undefined {
  const { kind, tokens, numbering } = passage
  // a title stays itself in the contents, whichever number and page it has there
  if (kind === 'contents') return `…${tokens.filter((token) => !isNumber(token) && !isFiller(token)).map(keyOf)}`
  // what is known to be numbered is matched without its number
  if (kind === 'row' || numbering > 0) return matchedBy(passage)
  if (tokens.length < SHORTEST_ANCHOR) return undefined
  return tokens.map((token, index) => (index < LONGEST_LABEL && isNumber(token) ? '#' : keyOf(token))).join(' ')
}

function placesByContent(passages: Passage[], contentOf: typeof anchoredBy): Map<string, number[]> {
  const places = new Map<string, number[]>()
  for (const [index, passage] of passages.entries()) {
    const content = contentOf(passage)
    if (content === undefined) continue
    const known = places.get(content)
    if (known) known.push(index)
    else places.set(content, [index])
  }
  return places
}

/**
 * Calls `visit` for the places in two lists that are worth trying: all pairs of short lists, and those near the
 * diagonal of long ones. `offset` is small and grows away from it, to decide between pairs that are equally good.
 */
function nearDiagonal(counts: [number, number], budget: number, visit: (i: number, j: number, offset: number) => void) {
  const [leftCount, rightCount] = counts
  const reach = Math.max(LEAST_REACH, Math.ceil(budget / leftCount / (leftCount * rightCount > budget ? 2 : 1)))
  for (let i = 0; i < leftCount; i++) {
    const middle = Math.floor((i * rightCount) / leftCount)
    const end = Math.min(rightCount, middle + reach + 1)
    for (let j = Math.max(0, middle - reach); j < end; j++) visit(i, j, Math.abs(j - i) * 1e-6)
  }
}

/**
 * The passages that both sides have word for word and in the same order; where orders cross, the most words win.
 * `anchorsOnly` leaves out what says nothing about where the others belong: those that recur, and short ones. Of the rest it
 * doesn't ask for the same number.
 */
export function matchEqual({ left, right }: Counterparts, mayPair: MayPair, anchorsOnly: boolean): Match[] {
  const contentOf = anchorsOnly ? anchoredBy : matchedBy
  const rightPlaces = placesByContent(right, contentOf)
  const matches: Match[] = []
  for (const [content, own] of placesByContent(left, contentOf)) {
    const others = rightPlaces.get(content) ?? []
    const { tokens, numbering } = left[own[0]]
    const words = tokens.length - numbering
    if (anchorsOnly && own.length * others.length > 1) continue
    nearDiagonal([own.length, others.length], (MOST_PAIRS * own.length) / left.length, (i, j, offset) => {
      if (!mayPair(left[own[i]], right[others[j]])) return
      // of two clauses with the same words, the one with the same number
      const isSameNumber = numberOf(left[own[i]]) === numberOf(right[others[j]])
      matches.push({ left: own[i], right: others[j], weight: words + (isSameNumber ? 0.5 : 0.4) - offset })
    })
  }
  return heaviestChain(matches)
}

export const numberOf = ({ tokens, numbering }: Passage) => tokens.slice(0, numbering).map(keyOf).join('')

/**
 * The pairs of neighbouring words, without their hyphens, at which one side may have a line break. Rows are read column
 * by column, since a cell goes on in the one below it.
 */
export function gramsOfPassages(passages: readonly Passage[]): Grams {
  const columns = passages[0]?.cells
  const isGrid = columns && passages.every(({ cells }) => cells?.length === columns.length)
  const parts = isGrid
    ? columns.flatMap((_, column) => passages.flatMap(({ cells }) => cells?.[column] ?? []))
    : passages
  return gramsOf(parts.flatMap(({ tokens }) => tokens.map((token) => keyOf(token).replace(/\b-\b/g, ''))))
}

/** The passages that resemble each other, equal ones among them; where orders cross, the most words win. */
export function matchSimilar({ left, right }: Counterparts, mayPair: MayPair): Match[] {
  if (left.length === 0 || right.length === 0) return []
  const [a, b] = [left, right].map((side) => side.map((passage) => gramsOfPassages([passage])))
  const matches: Match[] = []
  nearDiagonal([a.length, b.length], MOST_PAIRS, (i, j, offset) => {
    const [size, shorter] = [(a[i].size + b[j].size) / 2, Math.min(a[i].size, b[j].size)]
    if (shorter < Math.min(LEAST_SIMILARITY * size, SHORTEST_WHOLE) || !mayPair(left[i], right[j])) return
    const shared = sharedGrams(a[i], b[j])
    // what was added to a short text may be longer than that
    const isWhole =
      shorter >= SHORTEST_WHOLE && shared >= shorter - 1 && left[i].kind !== 'row' && right[j].kind !== 'row'
    if (shared >= LEAST_SIMILARITY * size || isWhole)
      matches.push({ left: i, right: j, weight: (shared * shared) / size - offset })
  })
  return heaviestChain(matches)
}
