import type { LayoutLine, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { classifyPassage, numberingRank } from '../classifyPassage'
import { markContents } from '../markContents'
import { addRow, type Passage } from '../Passage'
import type { ReadDocument } from '../ReadDocument'
import { type PlacedLine, textOf } from '../Token'
import { findRunningTexts } from './findRunningTexts'
import { findTableRows, type TableRow } from './findTableRows'
import { lineText, tokenizeLines } from './tokenizeLines'

/** A title is set at least this much larger than the body, unless it is numbered as a chapter or a clause. */
const TITLE_SIZE = 1.1

type Piece = { lines: PlacedLine[] } | { page: number; rows: TableRow[] }

/** A page's paragraphs and tables in reading order; a table stands where its first line is read. */
function piecesOf({ blocks }: PageLayout, page: number, runningLines: Map<LayoutLine, unknown>): Piece[] {
  const body = blocks.map(({ lines }) => lines.filter((line) => !runningLines.has(line)))
  const tables = findTableRows(body.flat())
  const tableOf = new Map(tables.flatMap((rows) => rows.flat(2).map((line) => [line, rows])))
  const waiting = new Set(tables)
  const pieces: Piece[] = []
  for (const lines of body) {
    let paragraph: PlacedLine[] | undefined
    for (const line of lines) {
      const rows = tableOf.get(line)
      if (rows) {
        paragraph = undefined
        if (waiting.delete(rows)) pieces.push({ page, rows })
      } else if (paragraph) {
        paragraph.push({ page, line })
      } else {
        paragraph = [{ page, line }]
        pieces.push({ lines: paragraph })
      }
    }
  }
  return pieces
}

/** A paragraph goes on, over a page or a column, where its sentence does. */
function goesOn(last: PlacedLine, next: PlacedLine, pages: readonly PageLayout[]): boolean {
  const { chars, box, fontSize } = last.line
  const text = lineText(last.line)
  if (Math.abs(fontSize - next.line.fontSize) > 0.5 || /[。！？；.!?：:][”"）)]?$/.test(text)) return false
  if (/[a-z][-,]?$/.test(text) && /^[a-z]{2}/.test(lineText(next.line))) return true
  // a script without capitals shows it only by a full last line
  const rightEdge = Math.max(...pages[last.page].blocks.map((block) => block.box[2]))
  return next.page > last.page && chars.length > 15 && box[2] > rightEdge - 3 * fontSize
}

function joinBroken(pieces: Piece[], pages: readonly PageLayout[]): Piece[] {
  const joined: Piece[] = []
  for (const piece of pieces) {
    const last = joined.at(-1)
    const lines = last && 'lines' in last ? last.lines : []
    const end = lines.at(-1)
    if (end && 'lines' in piece && goesOn(end, piece.lines[0], pages)) lines.push(...piece.lines)
    else joined.push(piece)
  }
  return joined
}

/** The size in which most of the text is set. */
function bodySizeOf(pages: readonly PageLayout[]): number {
  const counts = new Map<number, number>()
  for (const { fontSize, chars } of pages.flatMap(({ blocks }) => blocks.flatMap(({ lines }) => lines))) {
    counts.set(fontSize, (counts.get(fontSize) ?? 0) + chars.length)
  }
  return [...counts].sort((a, b) => b[1] - a[1])[0]?.[0] ?? 0
}

/** Gives the titles levels 1, 2, 3 ... without gaps: by their size, and among equal sizes by their numbering. */
function numberLevels(passages: Passage[]) {
  const open: { size: number; rank: number }[] = []
  for (const title of passages.filter(({ kind }) => kind === 'title')) {
    const size = Math.round(title.tokens[0].chars[0].line.fontSize)
    const own = numberingRank(textOf(title.tokens))
    const rank = own >= 0 ? own : (open.findLast((outer) => outer.size === size)?.rank ?? 0)
    open.length = open.filter((outer) => outer.size > size || (outer.size === size && outer.rank < rank)).length
    title.level = open.push({ size, rank })
  }
}

/** A document as the comparison sees it: its body in reading order, and its headers and footers. */
export function readPassages(pages: PageLayout[]): ReadDocument {
  const { passages: running, runningLines } = findRunningTexts(pages)
  const bodySize = bodySizeOf(pages)
  const body: Passage[] = []
  const pieces = pages.flatMap((layout, page) => piecesOf(layout, page, runningLines))
  for (const piece of joinBroken(pieces, pages)) {
    if ('lines' in piece) {
      const tokens = tokenizeLines(piece.lines)
      if (tokens.length > 0) body.push(classifyPassage(tokens, piece.lines[0].line.fontSize >= bodySize * TITLE_SIZE))
      continue
    }
    // rows that follow rows are the same table, going on over the page
    const table = body.at(-1)?.table ?? { rows: [] }
    for (const row of piece.rows) {
      const cells = row.map((lines) => ({ tokens: tokenizeLines(lines.map((line) => ({ page: piece.page, line }))) }))
      body.push(addRow(table, cells))
    }
  }
  markContents(body, pages.length)
  numberLevels(body)
  return { body, ...running, pages, runningLines }
}
