import { boxAround, toReadingFrame } from '@platform/pdf-engine/layout/boxes'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { difference, groupBy, sortBy } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { isPicture, type Token } from '../../documents/Token'
import { CELL_GAP, gapBetween, isLevel } from './findSharedCells'
import { gatherRows, turnOf } from './gatherRows'
import { heightTo, isBeside, type Place, sideTo } from './Place'
import type { PlacedWord } from './placeWords'

/** Of the texts of a page: where more were written out of turn, it was not written as it is read. */
const MOST_OUT_OF_TURN = 0.25

/** Words that stand together on a line. */
interface Run extends Place, Pick<PlacedWord, 'isNote' | 'row' | 'text'> {
  words: PlacedWord[]
  turn: number
}

/** A picture by itself is read behind the text of its cell, wherever in that it stands. */
function standInFor(word: PlacedWord): PlacedWord {
  const { token, text } = word
  if (token.chars[0]?.line.chars.length !== 0) return word
  const last = text.tokens.findLast(({ chars }) => chars[0]?.line.chars.length)
  if (!last || turnOf(token) > turnOf(last)) return word
  return { ...word, token: last, box: toReadingFrame(last.chars[0].box, last.chars[0].line.direction) }
}

/** The runs of a page's words. */
function toRuns(words: readonly PlacedWord[]): Run[] {
  const turns = new Map(words.map((word) => [word, turnOf(standInFor(word).token)]))
  /** Whether something was written between two words: then they stand in two narrow cells, however close. */
  const areWrittenApart = (a: PlacedWord, b: PlacedWord) => Math.abs((turns.get(a) ?? 0) - (turns.get(b) ?? 0)) > 1
  const runs = splitBefore(words, (word, run) => {
    const last = run[run.length - 1]
    return (
      word.text !== last.text ||
      !isLevel(word, last) ||
      gapBetween(last, word) > CELL_GAP ||
      areWrittenApart(last, word)
    )
  })
  return runs.map((own) => ({
    ...own[0],
    words: own,
    box: boxAround(own.map(standInFor)),
    turn: Math.min(...own.map((word) => turnOf(standInFor(word).token))),
  }))
}

const isAbove = (run: Run, other: Run) => heightTo(run, other) === -1 && sideTo(run, other) === 0

/** The fewest texts of a page without which nothing was written behind what stands below it: always the one in the way of most. */
function findOutOfTurn(runs: readonly Run[]): Set<Run> {
  const open = new Map<Run, Set<Run>>()
  const add = (run: Run, other: Run) => {
    const own = open.get(run)
    if (own) own.add(other)
    else open.set(run, new Set([other]))
  }
  let lowest = -Infinity
  for (const [order, run] of runs.entries()) {
    if (run.box[1] < lowest) {
      for (const other of runs.slice(0, order)) {
        if (!isAbove(run, other)) continue
        add(run, other)
        add(other, run)
      }
    }
    lowest = Math.max(lowest, run.box[3])
  }
  const found = new Set<Run>()
  while (open.size > 0) {
    const [worst, others] = [...open].reduce((a, b) => (b[1].size >= a[1].size ? b : a))
    if (others.size === 0) break
    found.add(worst)
    for (const other of others) open.get(other)?.delete(worst)
    open.delete(worst)
  }
  return found
}

const isPainted = ({ words }: Run) => words.every(({ token }) => isPicture(token))
/** Some programs paint the pictures of a page before its text, or behind that: they don't tell how the text was written. */
const countTexts = (runs: readonly Run[]) => runs.filter((run) => !isPainted(run)).length

const byLines = (a: Run, b: Run) => a.area - b.area || heightTo(a, b) || a.box[0] - b.box[0]

/**
 * The pictures that stand before the text that was written right before them, or behind the one that was written next, as when a
 * finished page is signed.
 */
function findPaintedApart(sorted: readonly Run[]): Run[] {
  return sorted.filter((run, at) => {
    if (!isPainted(run)) return false
    const before = sorted.slice(0, at).findLast((other) => !isPainted(other))
    const next = sorted.slice(at).find((other) => !isPainted(other))
    return (before && byLines(run, before) < 0) || (next && byLines(next, run) < 0)
  })
}

/** Puts a picture behind the texts that begin on its left, or else before the next one that a reader meets. */
function insertPicture(picture: Run, ordered: Run[]) {
  const before = ordered.findLastIndex((other) => isBeside(picture, other) && other.box[0] < picture.box[0])
  const next = ordered.findIndex((other) => heightTo(picture, other) <= 0)
  ordered.splice(before >= 0 ? before + 1 : next < 0 ? ordered.length : next, 0, picture)
}

/**
 * The texts of a page in the order in which they were written; one that was written out of turn comes where it stands. So does a
 * picture that was painted apart from the text around it, if the other document is a print, too.
 */
function orderPage(runs: readonly Run[], isBesidePrint: boolean, drawn: ReadonlySet<Passage>): Run[] | undefined {
  const sorted = gatherRows(sortBy(runs, 'turn'), drawn)
  const outOfTurn = [...findOutOfTurn(sorted)]
  if (countTexts(outOfTurn) > Math.max(1, MOST_OUT_OF_TURN * countTexts(runs))) return undefined
  const apart = isBesidePrint ? findPaintedApart(sorted) : []
  const ordered = difference(sorted, outOfTurn, apart)
  for (const run of difference(outOfTurn, apart).sort(byLines)) {
    const before = ordered.findLastIndex((other) => heightTo(run, other) === 0 && sideTo(run, other) === 1)
    let next = ordered.findIndex(
      (other) => isAbove(run, other) || (heightTo(run, other) === 0 && sideTo(run, other) === -1),
    )
    // a line may begin further left than what stands above it
    while (next > 0 && isBeside(ordered[next - 1], ordered[next]) && heightTo(run, ordered[next - 1]) === -1) next--
    ordered.splice(before >= 0 ? before + 1 : next < 0 ? ordered.length : next, 0, run)
  }
  for (const picture of apart.sort(byLines)) insertPicture(picture, ordered)
  return ordered
}

/**
 * The words of a Word document, whose paragraphs are numbered as they come. The rows of a table inside a cell are read behind
 * that, but stand between its paragraphs.
 */
function orderNodes(words: readonly PlacedWord[]): Token[] {
  const ends = new Map<PlacedWord['text'], number>()
  const places = new Map(
    words.map(({ token, text }) => {
      // a cell's pictures were put behind its words
      const place = Math.max(token.node?.id ?? 0, ends.get(text) ?? 0)
      ends.set(text, place)
      return [token, place]
    }),
  )
  return sortBy([...places.keys()], (token) => places.get(token))
}

/**
 * The words of some passages in the order in which they were written. Word processors and browsers write paragraph by
 * paragraph and row by row, whatever the design. Undefined where a document was written in another way, which proves nothing.
 * `isBesidePrint` tells that both documents are prints: a Word document states which text a picture stands in. Each of the
 * rows in `drawn` stays together, whatever was written between its cells.
 */
export function readAsWritten(
  words: readonly PlacedWord[],
  isBesidePrint: boolean,
  drawn: ReadonlySet<Passage>,
): Token[] | undefined {
  if (words.every(({ token }) => token.node)) return orderNodes(words)
  if (words.some(({ token }) => token.chars[0]?.turn === undefined)) return undefined
  const pages = Object.values(groupBy(words, ({ isNote, page }) => `${isNote ? 1 : 0} ${page}`))
  const texts: Token[] = []
  for (const own of sortBy(
    pages,
    ([{ isNote }]) => Boolean(isNote),
    ([{ page }]) => page,
  )) {
    const ordered = orderPage(toRuns(own), isBesidePrint, drawn)
    if (!ordered) return undefined
    texts.push(...ordered.flatMap((run) => run.words.map(({ token }) => token)))
  }
  return texts
}
