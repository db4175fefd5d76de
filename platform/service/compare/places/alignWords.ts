import { diffArrays } from 'diff'
import { groupBy, partition, range, sortBy } from 'lodash-es'
import { spanTokens, wholeSpan } from '../../documents/Span'
import { keyOf, type Token } from '../../documents/Token'
import { type AreParted, type Edit, isTypesetting } from '../describe/findEdits'
import { isNextLine, type Match } from './findSharedCells'
import type { PlacedWord } from './placeWords'

/** In characters: only so long a part of a word may stand in a text of its own, as the layout reads it. */
const LEAST_PART = 7
/** A narrow column breaks a word into so many parts. */
const MOST_PARTS = 4
/** Texts that differ in more words are no two readings of one text. */
const MOST_EDITS = 1500

export const tokensOfEdit = ({ left, right }: Edit) => [...spanTokens(left), ...spanTokens(right)]

/** The words that two texts have in the same order. */
export function matchInOrder(left: readonly Token[], right: readonly Token[]): Match[] {
  const [a, b] = [left.map(keyOf), right.map(keyOf)]
  if (a.length === b.length && a.every((key, index) => key === b[index]))
    return left.map((token, index) => [token, right[index]])
  const matches: Match[] = []
  let [i, j] = [0, 0]
  for (const { added, removed, count } of diffArrays(a, b, { maxEditLength: MOST_EDITS }) ?? []) {
    if (!added && !removed) for (let at = 0; at < count; at++) matches.push([left[i + at], right[j + at]])
    if (!added) i += count
    if (!removed) j += count
  }
  return matches
}

/** The stretches of two texts between the words that they have in common. */
function gapsBetween(left: readonly Token[], right: readonly Token[], matches: readonly Match[]): Edit[] {
  const places = new Map(right.map((token, place) => [token, place]))
  const standsFor = new Map(matches)
  const gaps: Edit[] = []
  let [start, from] = [0, 0]
  for (const [at, token] of [...left, undefined].entries()) {
    const other = token && standsFor.get(token)
    if (token && !other) continue
    const to = other ? (places.get(other) ?? 0) : right.length
    if (at > start || to > from)
      gaps.push({ left: { within: left, from: start, to: at }, right: { within: right, from, to } })
    ;[start, from] = [at + 1, to + 1]
  }
  return gaps
}

export interface Alignment {
  /** In the order of both texts. */
  matches: Match[]
  /** Equal words that come in another order. */
  crossing: Match[]
  /** Words that only one of the texts has. */
  missing: Token[]
  /** How many stretches of both texts have no match. */
  gaps: number
}

/** The words that two texts have in common, where nothing but typesetting parts them also those that are broken otherwise. */
function toAlignment(
  left: readonly Token[],
  right: readonly Token[],
  matches: Match[],
  areParted: AreParted,
): Alignment {
  const [broken, gaps] = partition(gapsBetween(left, right, matches), (gap) => isTypesetting(gap, areParted))
  // a word that is broken otherwise stands where it begins
  const begins = broken.flatMap((gap): Match[] => {
    const [[from], [to]] = [spanTokens(gap.left), spanTokens(gap.right)]
    return from && to ? [[from, to]] : []
  })
  const [removed, added] = [gaps.flatMap((gap) => spanTokens(gap.left)), gaps.flatMap((gap) => spanTokens(gap.right))]
  const equal = groupBy(added, keyOf)
  const crossing = Object.entries(groupBy(removed, keyOf)).flatMap(([key, tokens]) =>
    equal[key]?.length === tokens.length ? tokens.map((token, index): Match => [token, equal[key][index]]) : [],
  )
  const crossed = new Set(crossing.flat())
  return {
    matches: [...matches, ...begins],
    crossing,
    missing: [...removed, ...added].filter((token) => !crossed.has(token)),
    gaps: gaps.length,
  }
}

/**
 * The words that two texts have in common. Where another alignment has as many, or where texts only moved and it leaves out no
 * more of them, it is the one without the words that stood for nothing when the documents were read.
 */
function alignWhole(
  left: readonly Token[],
  right: readonly Token[],
  isEdited: (token: Token) => boolean,
  areParted: AreParted,
): Alignment {
  const shortest = toAlignment(left, right, matchInOrder(left, right), areParted)
  if (shortest.crossing.length + shortest.missing.length === 0) return shortest
  const isKept = (token: Token) => !isEdited(token)
  const anchors = matchInOrder(left.filter(isKept), right.filter(isKept))
  const between = gapsBetween(left, right, anchors).flatMap((gap) =>
    matchInOrder(spanTokens(gap.left), spanTokens(gap.right)),
  )
  const orders = new Map(left.map((token, order) => [token, order]))
  const inOrder = sortBy([...anchors, ...between], ([token]) => orders.get(token))
  const asRead = toAlignment(left, right, inOrder, areParted)
  const hasOnlyMoved = asRead.missing.length <= shortest.missing.length && asRead.gaps <= shortest.gaps
  return hasOnlyMoved || asRead.matches.length >= shortest.matches.length ? asRead : shortest
}

/** Whether two words that were written one after the other are no parts of a single one. */
function findParted(places: ReadonlyMap<Token, PlacedWord>): AreParted {
  return (before, token) => {
    const [a, b] = [places.get(before), places.get(token)]
    if (!a || !b || a.text === b.text) return false
    const areDrawn = a.frame !== undefined && b.frame !== undefined
    return areDrawn || !isNextLine(a, b) || (before.text.length < LEAST_PART && !before.text.endsWith('-'))
  }
}

/** A text in which each word that is broken where the other text has it whole is one token, and the first part of each. */
function joinBroken(text: readonly Token[], other: readonly Token[], areParted: AreParted) {
  const wholes = new Map(other.map((token) => [keyOf(token), token]))
  const firstOf = new Map<Token, Token>()
  const joined: Token[] = []
  /** Where the word ends that begins at a place. */
  function endOf(from: number): number {
    const next = from + 1
    const [line, lastLine] = [text[from], text[Math.min(from + MOST_PARTS, text.length) - 1]].map(
      ({ chars }) => chars[0]?.line,
    )
    if (line === lastLine || wholes.has(keyOf(text[from]))) return next
    const isWhole = (to: number) => {
      const whole = wholes.get(text.slice(from, to).map(keyOf).join(''))
      return whole && isTypesetting({ left: { within: text, from, to }, right: wholeSpan([whole]) }, areParted)
    }
    return range(next + 1, from + MOST_PARTS + 1).find(isWhole) ?? next
  }
  for (let from = 0; from < text.length; ) {
    const parts = text.slice(from, endOf(from))
    const [first] = parts
    const word = parts.length === 1 ? first : { ...first, text: parts.map(({ text }) => text).join('') }
    if (word !== first) firstOf.set(word, first)
    joined.push(word)
    from += parts.length
  }
  return { joined, firstOf }
}

/** The words that two texts have in common, however their layouts break these. */
export function alignWords(
  left: readonly Token[],
  right: readonly Token[],
  edited: ReadonlySet<Token>,
  places: ReadonlyMap<Token, PlacedWord>,
): Alignment {
  const areParted = findParted(places)
  const [a, b] = [joinBroken(left, right, areParted), joinBroken(right, left, areParted)]
  const firstOf = (token: Token) => a.firstOf.get(token) ?? b.firstOf.get(token) ?? token
  const { matches, crossing, missing, gaps } = alignWhole(
    a.joined,
    b.joined,
    (token) => edited.has(firstOf(token)),
    areParted,
  )
  const withFirst = ([own, other]: Match): Match => [firstOf(own), firstOf(other)]
  return { matches: matches.map(withFirst), crossing: crossing.map(withFirst), missing: missing.map(firstOf), gaps }
}
