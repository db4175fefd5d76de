import type { LayoutLine, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { classifyPassage } from './classifyPassage'
import { findRunningTexts } from './findRunningTexts'
import { findTableRows, type TableRow } from './findTableRows'
import type { Passage } from './Passage'
import { lineText, type PlacedLine, tokenize } from './tokenize'

type Piece = { lines: PlacedLine[] } | { page: number; rows: TableRow[] }

/** A page's paragraphs and tables in reading order; a table stands where its first line is read. */
function piecesOf({ blocks }: PageLayout, page: number, runningLines: Set<LayoutLine>): Piece[] {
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

/** A paragraph goes on over the page when its last line is full and ends no sentence. */
function goesOn({ line }: PlacedLine, next: PlacedLine, { blocks }: PageLayout): boolean {
  const rightEdge = Math.max(...blocks.map(({ box }) => box[2]))
  const isFull = line.chars.length > 15 && line.box[2] > rightEdge - 3 * line.fontSize
  return (
    isFull && Math.abs(line.fontSize - next.line.fontSize) < 0.5 && !/[。！？；.!?：:][”"）)]?$/.test(lineText(line))
  )
}

function joinOverPages(pages: readonly PageLayout[], piecesByPage: Piece[][]): Piece[] {
  const joined: Piece[] = []
  piecesByPage.forEach(([first, ...rest], page) => {
    if (!first) return
    const last = joined.at(-1)
    const end = last && 'lines' in last ? last.lines : []
    if (end.length > 0 && 'lines' in first && goesOn(end[end.length - 1], first.lines[0], pages[page - 1])) {
      end.push(...first.lines)
    } else {
      joined.push(first)
    }
    joined.push(...rest)
  })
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

/** Turns the titles' ranks into levels 1, 2, 3 ... without gaps, as the outline needs them. */
function numberLevels(passages: Passage[]) {
  const openRanks: number[] = []
  for (const passage of passages) {
    if (passage.level === undefined) continue
    while (openRanks.length > 0 && openRanks[openRanks.length - 1] >= passage.level) openRanks.pop()
    passage.level = openRanks.push(passage.level)
  }
}

/** A document as the comparison sees it: its body in reading order, and its headers and footers. */
export function readPassages(pages: readonly PageLayout[]) {
  const { passages: running, runningLines } = findRunningTexts(pages)
  const bodySize = bodySizeOf(pages)
  const body: Passage[] = []
  const piecesByPage = pages.map((layout, page) => piecesOf(layout, page, runningLines))
  for (const piece of joinOverPages(pages, piecesByPage)) {
    if ('lines' in piece) {
      const tokens = tokenize(piece.lines)
      if (tokens.length > 0) body.push(classifyPassage(tokens, bodySize))
      continue
    }
    // rows that follow rows are the same table, going on over the page
    const table = body.at(-1)?.table ?? []
    for (const row of piece.rows) {
      const cells = row.map((lines) => tokenize(lines.map((line) => ({ page: piece.page, line }))))
      const passage: Passage = { kind: 'row', tokens: cells.flat(), numbering: 0, cells, table }
      for (const [first] of cells) if (first) first.spaceBefore = true
      table.push(passage)
      body.push(passage)
    }
  }
  numberLevels(body)
  return { body, ...running }
}
