import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { partition } from 'lodash-es'
import type { Piece } from './findRuns'
import { lengthOf } from './stretches'

/**
 * So many short rows or lines in a row are a copy. Two stand together in any tenders that follow the same forms: a date
 * and the next form's name, a label and the head of its table.
 */
const MIN_LINES = 3

/**
 * The pieces of one run that are long enough: by themselves, or together with the rows and lines that were copied with
 * them. A title or the head of a table comes from the tender's forms and tells nothing alone. `countWords` leaves out
 * names.
 */
export function findLongPieces(
  pieces: readonly Piece[],
  countWords: (pieces: readonly Piece[]) => number,
  minWords: number,
): Piece[] {
  const isLong = (piece: Piece) => !piece.isHeading && countWords([piece]) >= minWords
  // nearly all runs: too few pieces to be long only together
  if (pieces.length < MIN_LINES) return pieces.filter(isLong)
  const blocks = splitBefore(pieces, (piece, block) => !piece.isWhole || !block[block.length - 1].isWhole)
  return blocks.flatMap((block) => {
    const [long, others] = partition(block, isLong)
    const lines = others.filter((piece) => !piece.isHeading && lengthOf(piece.left) > 1)
    return lines.length >= MIN_LINES && countWords(lines) >= minWords ? block : long
  })
}
