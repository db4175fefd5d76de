import { boxAround, widthOf } from '@platform/pdf-engine/layout/boxes'
import type { PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { isBrokenOff } from './joinPieces'
import type { Piece, TextPiece } from './piecesOf'
import { plainLineText } from './tokenizeLines'

/** A share of the page's width: a longer line ends a table, or parts the text. */
const LONGEST_SEPARATOR = 0.35
/** In points: how far from the margin the line may begin, and how long it is at least. */
const INDENT = 24
const SIGN = /^\S{1,3}$/
const NOTE = /^(?:[[(（［]?\d{1,3}(?!\d)|[①-⑳*†‡§]).*\p{L}/u

function firstLineOf(piece: Piece) {
  if (piece.kind === 'picture') return undefined
  const [first] = piece.kind === 'text' ? piece.lines : piece.rows[0][0].lines
  return first?.line
}

/** What a note may begin with. A sign that is raised far is a piece of its own, or passes for a column beside the text. */
const firstLinesOf = (piece: Piece) =>
  piece.kind === 'table' && !piece.isRuled
    ? piece.rows[0].flatMap(({ lines: [first] }) => first?.line ?? [])
    : (firstLineOf(piece) ?? [])

/** Whether it begins with a raised sign, as nothing but a note does. */
const startsRaised = (piece: Piece) => firstLineOf(piece)?.chars[0].looks?.includes('raised') ?? false

/** Puts a sign that is raised so far that it is a piece of its own before its text. */
function joinSigns(notes: readonly Piece[]): Piece[] {
  const isSignOf = (piece: Piece, sign: TextPiece) =>
    !isBrokenOff(sign, piece) && sign.box[3] > piece.box[1] && SIGN.test(plainLineText(sign.lines[0].line))
  const joined: Piece[] = []
  for (const piece of notes) {
    const last = joined.at(-1)
    if (last?.kind === 'text' && piece.kind === 'text' && isSignOf(piece, last)) {
      joined[joined.length - 1] = { ...piece, box: boxAround([last, piece]), lines: [...last.lines, ...piece.lines] }
    } else {
      joined.push(piece)
    }
  }
  return joined
}

/** Whether a short line stands at the margin between two pieces of a column, or above the first. */
function areSeparated(above: Piece | undefined, below: Piece, margin: number, { rules, width }: PageLayout): boolean {
  return rules.some(
    (rule) =>
      Math.abs(rule[0] - margin) < INDENT &&
      widthOf(rule) > INDENT &&
      widthOf(rule) < LONGEST_SEPARATOR * width &&
      rule[1] > (above?.box[3] ?? 0) &&
      rule[3] < below.box[1] + 1,
  )
}

/**
 * Takes the footnotes out of the text that they interrupt: on which page one stands is typesetting, and a Word document
 * has them behind its text. They stand below a short line, in smaller type or behind a raised sign, and end a page or a
 * column.
 */
export function partFootnotes(pieces: readonly Piece[], pages: readonly PageLayout[], bodySize: number) {
  const [text, notes]: Piece[][] = [[], []]
  for (const column of splitBefore(pieces, (piece, sofar) => isBrokenOff(sofar[sofar.length - 1], piece))) {
    const [margin] = boxAround(column)
    const last = notes.at(-1)
    const startsNotes = (piece: Piece, index: number) => {
      // endnotes may have a page to themselves
      if (index === 0 && startsRaised(piece)) return true
      const line = firstLineOf(piece)
      if (!line || !areSeparated(column[index - 1], piece, margin, pages[piece.page])) return false
      const goesOn = last && piece.page - last.page < 2 && firstLineOf(last)?.fontSize === line.fontSize
      const text = column
        .slice(index, index + 2)
        .flatMap(firstLinesOf)
        .map(plainLineText)
      return goesOn || startsRaised(piece) || NOTE.test(text.join(' '))
    }
    const isText = (piece: Piece) => (firstLineOf(piece)?.fontSize ?? bodySize) >= bodySize && !startsRaised(piece)
    const textEnd = column.findLastIndex(isText) + 1
    const start = column.findIndex((piece, index) => index >= textEnd && startsNotes(piece, index))
    const end = start < 0 ? column.length : start
    text.push(...column.slice(0, end))
    notes.push(...column.slice(end))
  }
  return { text, notes: joinSigns(notes) }
}
