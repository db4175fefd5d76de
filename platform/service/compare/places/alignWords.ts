import { diffArrays } from 'diff'
import { groupBy, partition, sortBy } from 'lodash-es'
import { spanTokens } from '../../documents/Span'
import { keyOf, type Token } from '../../documents/Token'
import { type Edit, isTypesetting } from '../describe/findEdits'
import type { Match } from './findSharedCells'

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
}

/** The words that two texts have in common, where nothing but typesetting parts them also those that are broken otherwise. */
function toAlignment(left: readonly Token[], right: readonly Token[], matches: Match[]): Alignment {
  const [broken, gaps] = partition(gapsBetween(left, right, matches), isTypesetting)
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
  }
}

/**
 * The words that two texts have in common. Where several alignments have as many, it is the one that leaves out the words
 * which stood for nothing when the documents were read.
 */
export function alignWords(left: readonly Token[], right: readonly Token[], edited: ReadonlySet<Token>): Alignment {
  const shortest = toAlignment(left, right, matchInOrder(left, right))
  if (edited.size === 0 || shortest.crossing.length + shortest.missing.length === 0) return shortest
  const isKept = (token: Token) => !edited.has(token)
  const anchors = matchInOrder(left.filter(isKept), right.filter(isKept))
  const between = gapsBetween(left, right, anchors).flatMap((gap) =>
    matchInOrder(spanTokens(gap.left), spanTokens(gap.right)),
  )
  const places = new Map(left.map((token, place) => [token, place]))
  const asRead = toAlignment(
    left,
    right,
    sortBy([...anchors, ...between], ([token]) => places.get(token)),
  )
  return asRead.matches.length < shortest.matches.length ? shortest : asRead
}
