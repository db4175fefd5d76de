import { classifyPassage, numberingRank } from '../classifyPassage'
import { markContents } from '../markContents'
import { addRow, type Passage, type Table } from '../Passage'
import type { ReadDocument } from '../ReadDocument'
import { textOf } from '../Token'
import { type TurnedPage, turnPages, turnsToShown, turnsToUpright } from '../turnPages'
import { isFilled } from './appendTable'
import type { StatedTables } from './countRepeatedRows'
import { findMerged } from './findMerged'
import type { RunningTexts } from './findRunningTexts'
import { joinPieces } from './joinPieces'
import { partFootnotes } from './partFootnotes'
import { type Piece, piecesOf } from './piecesOf'
import type { IllustratedLine } from './placePictures'
import { bodySizeOf, TITLE_SIZE } from './textSizes'
import { tokenizeLines } from './tokenizeLines'

/** Gives headings levels 1, 2, 3 ... without gaps: by their size, and among equal sizes by their numbering. */
export function levelsOf(headings: readonly Passage[]): number[] {
  const open: { size: number; rank: number }[] = []
  return headings.map(({ tokens }) => {
    const size = Math.round(tokens[0].chars[0].line.fontSize)
    const own = numberingRank(textOf(tokens))
    const rank = own >= 0 ? own : (open.findLast((outer) => outer.size === size)?.rank ?? 0)
    open.length = open.filter((outer) => outer.size > size || (outer.size === size && outer.rank < rank)).length
    return open.push({ size, rank })
  })
}

function toPassages(piece: Piece, bodySize: number): Passage[] {
  const toParagraph = (lines: IllustratedLine[]) => {
    const tokens = tokenizeLines(lines)
    return tokens.length ? [classifyPassage(tokens, lines[0].line.fontSize >= bodySize * TITLE_SIZE)] : []
  }
  if (piece.kind === 'picture') return [{ kind: 'paragraph', tokens: piece.tokens, numbering: 0 }]
  if (piece.kind === 'text') return toParagraph(piece.lines)

  const rows = piece.rows.filter((row) => row.some(isFilled))
  // one line with a wide gap in it is no table
  if (!piece.isRuled && rows.length === 1 && rows[0].every(({ pictures }) => pictures.length === 0)) {
    return toParagraph(rows[0].flatMap(({ lines }) => lines))
  }
  const table: Table = { rows: [], isSpaced: !piece.isRuled, isGrid: piece.isGrid }
  for (const row of rows) {
    addRow(
      table,
      row.map(({ lines, pictures, frame }) => ({ tokens: [...tokenizeLines(lines), ...pictures], frame })),
    )
  }
  if (piece.isRuled) findMerged(table)
  return table.rows
}

/** A PDF's pages, turned so that their text is upright, as the comparison sees them. */
export function readPassages(pages: TurnedPage[], running: RunningTexts, stated?: StatedTables): ReadDocument {
  const bodySize = bodySizeOf(pages)
  const { text, notes } = partFootnotes(piecesOf(pages, running, stated), pages, bodySize)
  const [body, footnotes] = [text, notes].map((pieces) =>
    joinPieces(pieces, stated).flatMap((piece) => toPassages(piece, bodySize)),
  )
  for (const passage of footnotes) passage.isNote = true
  body.push(...footnotes)
  markContents(body, pages.length)
  const titles = body.filter(({ kind }) => kind === 'title')
  for (const [index, level] of levelsOf(titles).entries()) titles[index].level = level
  const { page_header, page_footer, lines } = running
  return { body, page_header, page_footer, pages, runningLines: lines }
}

/** Reads pages again that are turned as they are shown, now that more is known of their running texts and tables. */
export function readAgain(pages: TurnedPage[], findRunning: () => RunningTexts, stated?: StatedTables): ReadDocument {
  turnPages(pages, () => 0)
  turnPages(pages, turnsToUpright)
  const document = readPassages(pages, findRunning(), stated)
  turnPages(pages, turnsToShown, [...document.body, ...document.page_header, ...document.page_footer])
  return document
}
