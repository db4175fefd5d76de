import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { partition } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import { type Passage, tokensOf } from '../../documents/Passage'
import { spanTokens } from '../../documents/Span'
import { isPicture, keyOf, type Token } from '../../documents/Token'
import type { Counterparts } from '../Counterparts'
import type { ChangedPair, PlacedChange } from '../comparePassages'
import { cellsOf } from '../describeChanges'
import type { Edit } from '../findEdits'
import { findLonely } from './findLonely'
import { findMovedCells } from './findMovedCells'
import { type Match, readLines, type SharedCell, SIDES } from './findSharedCells'
import { matchInAnyOrder, matchInOrder } from './matchWords'
import { placeWords } from './placeWords'
import { SharedPlaces } from './SharedPlaces'

/** In paragraphs: changes that stand so near to each other may come from one table that was read in two ways. */
const NEAR = 3

/** Some neighbouring pairs. */
interface Stretch {
  pairs: ChangedPair[]
  /** The same with only those words of which the places are compared. */
  seen: readonly Counterparts[]
  /** What these have in common. */
  matches: readonly Match[]
}

const isRow = ({ left, right }: ChangedPair) => [...left, ...right].some(({ kind }) => kind === 'row')
const isChanged = ({ left, right, changes }: ChangedPair) =>
  changes.length > 0 || left.length === 0 || right.length === 0
const editedTokens = ({ changes }: ChangedPair, side: Side) =>
  changes.flatMap(({ edits }) => edits.flatMap((edit) => spanTokens(edit[side])))

const isMissingPicture = ({ left, right }: ChangedPair) =>
  (left.length === 0 || right.length === 0) && tokensOf([...left, ...right]).every(isPicture)

/** The pairs around changes, tables as wholes, apart from those where nothing has changed. */
function partStretches(pairs: readonly ChangedPair[]) {
  const isNear = pairs.map(() => false)
  for (const order of [[...pairs.keys()], [...pairs.keys()].reverse()]) {
    let reach = 0
    for (const index of order) {
      if (isChanged(pairs[index])) reach = NEAR
      else if (!isRow(pairs[index])) reach--
      if (reach > 0) isNear[index] = true
    }
  }
  return splitBefore([...pairs.keys()], (index, [first]) => isNear[index] !== isNear[first]).map((own) => ({
    pairs: own.map((index) => pairs[index]),
    hasChanges: isNear[own[0]],
  }))
}

const placesOf = (pairs: readonly Counterparts[], matches: readonly Match[], isText: boolean) =>
  new SharedPlaces(
    { left: placeWords(pairs.flatMap(({ left }) => left)), right: placeWords(pairs.flatMap(({ right }) => right)) },
    matches,
    isText,
  )

/** Whether it was guessed how some words stand together: no lines part the columns, and no file tells them. */
const isGuessed = (pairs: readonly ChangedPair[]) =>
  pairs
    .filter(isChanged)
    .some(({ left, right }) => [...left, ...right].some(({ table, tokens }) => !table?.isGrid && !tokens[0]?.node))

/** Without their changes two passages have the same words, and a word stands where the one stood that it replaces. */
function matchBesideChanges(pair: ChangedPair): Match[] {
  const [left, right] = SIDES.map((side) => {
    const edited = new Set(editedTokens(pair, side))
    return tokensOf(pair[side]).filter((token) => !edited.has(token))
  })
  const replaced = pair.changes.flatMap(({ edits }) =>
    edits.flatMap((edit): Match[] => {
      const [[from], [to]] = SIDES.map((side) => spanTokens(edit[side]))
      return from && to ? [[from, to]] : []
    }),
  )
  return [...matchInOrder(left, right), ...replaced]
}

/** The words that passages have in common. In a table they need not be in one order, but cell by cell they are. */
function matchPairs(pairs: readonly ChangedPair[]): Match[] {
  return pairs.flatMap((pair) => {
    if (isChanged(pair)) return matchBesideChanges(pair)
    const [a, b] = [cellsOf(pair.left), cellsOf(pair.right)]
    if (a.length === 0 || a.length !== b.length) return matchInOrder(tokensOf(pair.left), tokensOf(pair.right))
    return a.flatMap(({ tokens }, column) => matchInOrder(tokens, b[column].tokens))
  })
}

const tokensOfEdit = ({ left, right }: Edit) => [...spanTokens(left), ...spanTokens(right)]

/** The edits of some pairs whose words stand in both documents, each among the same ones. */
function findMisread(pairs: readonly ChangedPair[], [left, right]: Token[][], matches: readonly Match[]) {
  const places = placesOf(pairs, matches, false)
  const moved = new Set(findMovedCells(places))
  const known = new Map<SharedCell, boolean>()
  const isInPlace = (token: Token) => {
    const cell = places.cellOf(token)
    if (!cell) return false
    const isSame = known.get(cell) ?? (cell.isInOrder && places.isInPlace(cell, moved))
    known.set(cell, isSame)
    return isSame
  }
  const [misread, others] = partition(
    pairs.flatMap(({ changes }) => changes.flatMap(({ edits }) => edits)),
    (edit) => tokensOfEdit(edit).every(isInPlace),
  )
  // of several equal words, another one may have been taken for the one that is missing
  const accounted = new Set([...matches.flat(), ...others.flatMap(tokensOfEdit)])
  const missing = new Set([...left, ...right].filter((token) => !accounted.has(token)).map(keyOf))
  return new Set(misread.filter((edit) => !tokensOfEdit(edit).some((token) => missing.has(keyOf(token)))))
}

/** Of text that has nothing beside it, it is enough to know where it begins. */
function keepAsRead(pairs: ChangedPair[], lonely: ReadonlySet<Passage>): Stretch {
  const seen = pairs.map((pair): ChangedPair => {
    if (![...pair.left, ...pair.right].every((passage) => lonely.has(passage))) return pair
    const begin = (passages: Passage[]) =>
      passages.map((passage) => ({ ...passage, tokens: passage.tokens.slice(0, 1) }))
    return { ...pair, left: begin(pair.left), right: begin(pair.right) }
  })
  return { pairs, seen, matches: matchPairs(seen) }
}

/** Drops the changes that only come from reading one table in two ways. */
function clearMisreadings(pairs: ChangedPair[], lonely: ReadonlySet<Passage>): Stretch {
  const unchanged = keepAsRead(pairs, lonely)
  const inserted = new Set(pairs.flatMap((pair) => editedTokens(pair, 'right').map(keyOf)))
  const isInserted = (token: Token) => inserted.has(keyOf(token))
  if (!isGuessed(pairs) || !pairs.some((pair) => editedTokens(pair, 'left').some(isInserted))) return unchanged

  const texts = SIDES.map((side) =>
    readLines(placeWords(pairs.flatMap((pair) => pair[side]))).flatMap((line) => line.map(({ token }) => token)),
  )
  const matches = matchInAnyOrder(texts[0], texts[1])
  const misread = findMisread(pairs, texts, matches)
  if (misread.size === 0) return unchanged
  const cleared = pairs.map((pair) => {
    const changes = pair.changes.map((change) => ({
      ...change,
      edits: change.edits.filter((edit) => !misread.has(edit)),
    }))
    return { ...pair, changes: changes.filter(({ edits }) => edits.length > 0) }
  })
  return { pairs: cleared, seen: pairs, matches }
}

/** A moved cell is deleted where it stood, and inserted where it stands. */
function toChanges({ tokens }: SharedCell, pair: ChangedPair): PlacedChange[] {
  const around = { left: tokensOf(pair.left), right: tokensOf(pair.right) }
  const [left, right] = SIDES.map((side) => {
    const places = tokens[side].map((token) => around[side].indexOf(token))
    return { within: around[side], from: Math.min(...places), to: Math.max(...places) + 1 }
  })
  return [
    { left, right: { ...right, to: right.from } },
    { left: { ...left, to: left.from }, right },
  ].map((edit) => ({ type: 'cells_change', edits: [edit], around, pair, neighbours: {} }))
}

/**
 * A second look at what has been compared, which goes by places alone, however the pages were read. What stands among the
 * same words in both documents is no difference; what has moved among them is one, although no word has changed.
 */
export function comparePlaces(compared: readonly ChangedPair[]): ChangedPair[] {
  const lonely = new Set(SIDES.flatMap((side) => [...findLonely(compared.flatMap((pair) => pair[side]))]))
  const stretches = partStretches(compared).map(({ pairs, hasChanges }) =>
    hasChanges ? clearMisreadings(pairs, lonely) : keepAsRead(pairs, lonely),
  )
  const pairs = stretches.flatMap((stretch) => stretch.pairs)
  const places = placesOf(
    stretches.flatMap(({ seen }) => seen),
    stretches.flatMap(({ matches }) => matches),
    true,
  )
  const indexOf = new Map(
    pairs.flatMap(({ left }, index) => tokensOf(left).map((token): [Token, number] => [token, index])),
  )
  const moved = new Map<ChangedPair, PlacedChange[]>()
  for (const cell of findMovedCells(places)) {
    const index = indexOf.get(cell.tokens.left[0]) ?? 0
    const pair = pairs[index]
    // below a missing signature names move up
    if (index > 0 && isMissingPicture(pairs[index - 1])) continue
    const own = new Set([...tokensOf(pair.left), ...tokensOf(pair.right)])
    for (const token of [...editedTokens(pair, 'left'), ...editedTokens(pair, 'right')]) own.delete(token)
    if (![...cell.tokens.left, ...cell.tokens.right].every((token) => own.has(token))) continue
    moved.set(pair, [...(moved.get(pair) ?? []), ...toChanges(cell, pair)])
  }
  return pairs.map((pair) => ({ ...pair, changes: [...pair.changes, ...(moved.get(pair) ?? [])] }))
}
