import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { SENTENCE_END } from '@platform/pdf-engine/text/clauseSigns'
import { pull } from 'lodash-es'
import { numberingRank } from '../classifyPassage'
import { LEADER } from '../Token'
import { appendTable } from './appendTable'
import { countConstantRows, type StatedTables } from './countRepeatedRows'
import type { CellPiece, PicturePiece, Piece, TablePiece, TextPiece } from './piecesOf'
import { plainLineText } from './tokenizeLines'

/** In characters: a shorter line that fills its column is a heading in a narrow one. */
const SHORTEST_FULL_LINE = 12

/** Of the column's width: a line that begins further right is set flush right, and so ends at the edge however short. */
const DEEPEST_INDENT = 0.35

/** In points: how far the lines of a cell may reach beyond those on the page before. */
const MAX_OVERHANG = 12

/** In points. */
const ROUNDING = 0.1

/** Whether a text stands below or above a cell. */
const isWithin = ({ box }: TextPiece, [left, , right]: Box) =>
  box[0] > left - MAX_OVERHANG && box[2] < right + MAX_OVERHANG

/** Whether the reading has gone on to the next page or the next column. */
export const isBrokenOff = (last: Piece, next: Piece) => next.page > last.page || next.box[1] < last.box[1]

/** A paragraph goes on, over a page or a column, where its sentence does. */
function goesOn(last: TextPiece, next: TextPiece): boolean {
  const [end, start] = [last.lines[last.lines.length - 1].line, next.lines[0].line]
  const [text, nextText] = [plainLineText(end), plainLineText(start)]
  if (Math.abs(end.fontSize - start.fontSize) > 0.5 || SENTENCE_END.test(text)) return false
  if (/[a-z][-,]?$/.test(text) && /^[a-z]{2}/.test(nextText)) return true
  // a script without capitals shows it only by a full last line
  const [left, , right] = last.column
  const isFull =
    end.chars.length > SHORTEST_FULL_LINE &&
    end.box[2] > right - 3 * end.fontSize &&
    end.box[0] < left + DEEPEST_INDENT * (right - left)
  return isBrokenOff(last, next) && isFull && numberingRank(nextText) < 0 && !text.match(LEADER)
}

/** Whether a line stands below a row, as it does where a table with lines ends. A row that a page cuts has none. */
function isClosed(row: readonly CellPiece[]): boolean {
  const foot = Math.max(...row.flatMap(({ lines }) => lines.map(({ line }) => line.box[3])))
  return row.some(({ frame }) => frame && frame.box[3] > foot + ROUNDING)
}

/** The cell above or below a text, if the two belong together. */
function findNearCell(
  row: readonly CellPiece[],
  text: TextPiece,
  areOne: (cell: CellPiece, text: CellPiece) => boolean | undefined,
): CellPiece | undefined {
  const own = { lines: text.lines, pictures: [] }
  return row.find((cell) => cell.frame && cell.lines.length > 0 && isWithin(text, cell.frame.box) && areOne(cell, own))
}

/** The cell of a table's last row in which the text at the top of the next page goes on, alone in its row. */
function findCutCell(last: TablePiece, next: TextPiece, stated?: StatedTables): CellPiece | undefined {
  const row = last.rows[last.rows.length - 1]
  if (next.page === last.page) return undefined
  const own = findNearCell(row, next, (cell, rest) => stated?.isOneText(cell, rest))
  if (own || last.isGrid || (last.isRuled && isClosed(row))) return own
  return row.find(({ frame, lines }, index) => {
    if (!frame || lines.length === 0) return false
    const [left, top, right, bottom] = frame.box
    // its frame is only as wide as the longest text of its column, which would always be full
    const column: Box = [left, top, row.slice(index + 1).find((cell) => cell.frame)?.frame?.box[0] ?? right, bottom]
    return isWithin(next, frame.box) && goesOn({ ...next, page: last.page, box: last.box, lines, column }, next)
  })
}

/**
 * The cell of the next page that begins with a text at the foot of this one, where its translation had no room. It stands below
 * the second of two columns: a text that is no part of the table begins below the first one.
 */
function findBegunCell(last: TablePiece, text: TextPiece, next: Piece | undefined): CellPiece | undefined {
  if (last.isRuled || next?.kind !== 'table' || next.page === text.page || !tableGoesOn(last, next)) return undefined
  const row = last.rows[last.rows.length - 1]
  const frame = row.length === 2 && row[1].frame
  return frame && isWithin(text, frame.box) ? next.rows[0][1] : undefined
}

/** The cell of a table's first row that begins above the others, so that its first lines stand there like a text of their own. */
function findTallCell(text: TextPiece, { rows: [head] }: TablePiece, stated?: StatedTables): CellPiece | undefined {
  return findNearCell(head, text, (cell, start) => stated?.isOneText(start, cell))
}

/** A table that is cut may show its lines, or enough of them, in one part only. */
function tableGoesOn(last: TablePiece, next: TablePiece, stated?: StatedTables): boolean {
  if (!isBrokenOff(last, next)) return !last.isRuled && !next.isRuled
  if (stated?.hasBegun(next.rows, last.rows)) return false
  return last.isRuled === next.isRuled || last.rows[0].length === next.rows[0].length
}

/** Whether a drawing is the end of a table: its lines around rows without text, or with far more room than it needs. */
function drawsRows(last: TablePiece, { page, box, pictures: [{ drawing }] }: PicturePiece): boolean {
  if (!last.isRuled || !drawing || page === last.page) return false
  const edges = last.rows[last.rows.length - 1].flatMap(({ frame }) => (frame ? [frame.box[0], frame.box[2]] : []))
  return edges.every((edge) =>
    drawing.outlines.some(({ points }) => points.some((x, at) => at % 2 === 0 && Math.abs(box[0] + x - edge) < 2)),
  )
}

/** What stands apart from the flow of the text does not end a paragraph that is broken around it. */
const isAside = (piece: Piece) => piece.kind === 'picture' || (piece.kind === 'text' && piece.lines[0].line.isSlanted)

/** For each part of a table that goes on over several pages: how many rows all of them begin with. */
function findConstantRows(pieces: readonly Piece[]): Map<Piece, number> {
  const tables = splitBefore(
    pieces.filter((piece) => !isAside(piece)),
    (piece, before) => piece.kind !== 'table' || before[before.length - 1].kind !== 'table',
  )
  return new Map(
    tables.flatMap((parts) => {
      const [first, ...others] = parts.filter((part) => part.kind === 'table')
      const further = others.filter((part, index) => isBrokenOff(index > 0 ? others[index - 1] : first, part))
      const count = countConstantRows(
        further.map(({ rows }) => rows),
        first?.rows[0],
      )
      return further.map((part): [Piece, number] => [part, count])
    }),
  )
}

/** Puts paragraphs and tables together again that pages and columns have cut. */
export function joinPieces(pieces: readonly Piece[], stated?: StatedTables): Piece[] {
  const constantRows = findConstantRows(pieces)
  const joined: Piece[] = []
  let last: Piece | undefined
  for (const [index, piece] of pieces.entries()) {
    if (last?.kind === 'table' && piece.kind === 'picture' && drawsRows(last, piece)) continue
    const cell = last?.kind === 'table' && piece.kind === 'text' && findCutCell(last, piece, stated)
    const begun = last?.kind === 'table' && piece.kind === 'text' && findBegunCell(last, piece, pieces[index + 1])
    const tall = last?.kind === 'text' && piece.kind === 'table' && findTallCell(last, piece, stated)
    if (last?.kind === 'text' && tall) {
      tall.lines.unshift(...last.lines)
      pull(joined, last).push(piece)
      last = piece
    } else if (isAside(piece)) {
      joined.push(piece)
    } else if (cell) {
      cell.lines.push(...piece.lines)
    } else if (begun) {
      begun.lines.unshift(...piece.lines)
    } else if (last?.kind === 'text' && piece.kind === 'text' && goesOn(last, piece)) {
      Object.assign(last, { ...piece, lines: [...last.lines, ...piece.lines] })
    } else if (last?.kind === 'table' && piece.kind === 'table' && tableGoesOn(last, piece, stated)) {
      const top = { constant: constantRows.get(piece) ?? 0, stated }
      appendTable(last.rows, piece.rows, isBrokenOff(last, piece) ? top : undefined)
      Object.assign(last, { page: piece.page, box: piece.box })
    } else {
      joined.push(piece)
      last = piece
    }
  }
  return joined
}
