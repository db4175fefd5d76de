import type { CountedText, Stretch } from './CountedText'
import { MAX_PLACES, NONE, SEED_LENGTH, type SeedPlaces } from './SeedPlaces'
import { lengthOf } from './stretches'

/** Words that follow each other in both documents. */
export interface Run {
  left: Stretch
  right: Stretch
}

/**
 * The runs that two documents have in common, grown as far as they go: over the ends of passages, too. It is told where
 * the left document's seeds stand in the right one. `areAll` unless some were left out, since a text stands there too
 * often.
 */
export function findRuns(
  { codes }: CountedText,
  right: CountedText,
  { first, next }: SeedPlaces,
): { runs: Run[]; areAll: boolean } {
  const runs: Run[] = []
  let areAll = true
  /** Where on the left the last run ended, by the distance between its positions in the two documents. */
  const grownTo = new Map<number, number>()
  /** Where the runs around the present position end. In a list of equal rows each row would begin a run with each. */
  let open: number[] = []

  for (let position = 0; position < first.length; position++) {
    let places = 0
    for (let hit = first[position]; hit !== NONE; hit = next[hit]) {
      if (++places > MAX_PLACES) {
        areAll = false
        break
      }
      const distance = hit - position
      if (position < (grownTo.get(distance) ?? 0)) continue
      let from = position
      let to = position
      while (to < codes.length && codes[to] === right.codes[to + distance]) to++
      if (to - position < SEED_LENGTH) continue
      if (open.length >= MAX_PLACES) {
        // a function that used `position` itself would cost memory at every position
        const enough = position + SEED_LENGTH
        open = open.filter((end) => end >= enough)
      }
      if (open.length >= MAX_PLACES) {
        areAll = false
        break
      }
      while (from > 0 && codes[from - 1] === right.codes[from - 1 + distance]) from--
      open.push(to)
      grownTo.set(distance, to)
      runs.push({ left: { from, to }, right: { from: from + distance, to: to + distance } })
    }
  }
  return { runs, areAll }
}

/** A part of a run: as much as lies within one passage of each document. */
export interface Piece extends Run {
  /** It is all that one of the two passages says. */
  isWhole: boolean
  /** Both passages are titles or heads of tables. */
  isHeading: boolean
  /** Both passages could also be rows of a list. */
  isListed: boolean
  /** Both passages have an account or a phone number. */
  hasLongNumber: boolean
  /** It is a copy by itself, or with the rows and lines beside it. */
  isLong: boolean
}

/** The piece of a run that begins at `from`: as much as lies within one passage of each document. */
function pieceFrom(from: number, { left: whole, right: other }: Run, left: CountedText, right: CountedText): Piece {
  const distance = other.from - whole.from
  const leftPassage = left.passages[left.passageAt[from]]
  const rightPassage = right.passages[right.passageAt[from + distance]]
  const to = Math.min(whole.to, leftPassage.to, rightPassage.to - distance)
  return {
    left: { from, to },
    right: { from: from + distance, to: to + distance },
    isWhole: to - from === Math.min(lengthOf(leftPassage), lengthOf(rightPassage)),
    isHeading: leftPassage.isHeading && rightPassage.isHeading,
    isListed: leftPassage.isListed && rightPassage.isListed,
    hasLongNumber: leftPassage.hasLongNumber && rightPassage.hasLongNumber,
    isLong: false,
  }
}

export function cutAtPassages(run: Run, left: CountedText, right: CountedText): Piece[] {
  let piece = pieceFrom(run.left.from, run, left, right)
  const pieces = [piece]
  while (piece.left.to < run.left.to) {
    piece = pieceFrom(piece.left.to, run, left, right)
    pieces.push(piece)
  }
  return pieces
}
