import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Piece } from './findRuns'
import type { Phrases } from './Phrases'
import { lengthOf } from './stretches'

/**
 * So many short rows or lines in a row are a copy. Two stand together in any tenders that follow the same forms: a date
 * and the next form's name, a label and the head of its table. But none has another's phone number.
 */
const MIN_LINES = 3

const isLong = (piece: Piece) => piece.isLong

/**
 * Marks the pieces of one run that are long enough: by themselves, or together with the rows and lines that were copied
 * with them. A title or the head of a table comes from the tender's forms and tells nothing alone. Words of `names` don't
 * count.
 */
export function markLongPieces(pieces: readonly Piece[], names: Phrases, minWords: number) {
  for (const piece of pieces) piece.isLong = !piece.isHeading && names.countOthers([piece]) >= minWords
  if (pieces.length === 1) return
  for (const block of splitBefore(pieces, (piece, before) => !piece.isWhole || !before[before.length - 1].isWhole)) {
    const lines = block.filter(
      (piece) => !piece.isLong && (!piece.isHeading || piece.isListed) && lengthOf(piece.left) > 1,
    )
    const areMany = lines.length >= MIN_LINES || lines.some(({ hasLongNumber }) => hasLongNumber)
    const areLong = areMany && names.countOthers(lines) >= minWords
    // a short line or a title between two long paragraphs was copied with them
    const copied = areLong ? block : block.slice(Math.max(block.findIndex(isLong), 0), block.findLastIndex(isLong) + 1)
    for (const piece of copied) piece.isLong = true
  }
}
