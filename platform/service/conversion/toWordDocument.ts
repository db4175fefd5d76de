import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { Document, HeadingLevel, Packer, Paragraph, Table, TableCell, TableRow, TextRun, WidthType } from 'docx'
import { range } from 'lodash-es'
import type { Cell, Passage } from '../documents/Passage'
import type { Token } from '../documents/Token'
import { fitColumns } from './fitColumns'
import { writtenText } from './writtenText'

const HEADINGS = [
  HeadingLevel.HEADING_1,
  HeadingLevel.HEADING_2,
  HeadingLevel.HEADING_3,
  HeadingLevel.HEADING_4,
  HeadingLevel.HEADING_5,
  HeadingLevel.HEADING_6,
]
/** The width between the margins of an A4 page, and the gap below a paragraph, in twentieths of a point. */
const TEXT_WIDTH = 9026
const PARAGRAPH_GAP = 120

/** Text for Word. The looks that change what it says are kept: a struck-out clause must not come back to life. */
function toRuns(tokens: readonly Token[]): TextRun[] {
  const stretches: Token[][] = []
  for (const token of tokens) {
    const last = stretches.at(-1)
    if (last && String(last[0].styles ?? '') === String(token.styles ?? '')) last.push(token)
    else stretches.push([token])
  }
  return stretches.map((stretch, index) => {
    const [{ spaceBefore, styles }] = stretch
    return new TextRun({
      text: (index > 0 && spaceBefore ? ' ' : '') + writtenText(stretch),
      strike: styles?.includes('struck'),
      superScript: styles?.includes('raised'),
      subScript: styles?.includes('lowered'),
      vanish: styles?.includes('hidden'),
    })
  })
}

/** Whether a merged cell to its left reaches over it. */
const isCovered = (cell?: Cell) => Boolean(cell?.isRest && cell.tokens.length === 0)

function toTable(rows: readonly Passage[]): Table {
  const columnCount = rows.reduce((most, { cells = [] }) => Math.max(most, cells.length), 1)
  const toCell = ([{ tokens }, ...covered]: Cell[]) =>
    new TableCell({ children: [new Paragraph({ children: toRuns(tokens) })], columnSpan: 1 + covered.length })
  const toRow = ({ cells = [] }: Passage) => {
    const places = range(columnCount).map((column): Cell => cells[column] ?? { tokens: [] })
    return new TableRow({ children: splitBefore(places, (cell) => !isCovered(cell)).map(toCell) })
  }
  // a merged cell's text has room in several columns
  const textsOf = ({ cells = [] }: Passage) =>
    cells.map(({ tokens }, column) => (isCovered(cells[column + 1]) ? '' : writtenText(tokens)))
  return new Table({
    width: { size: TEXT_WIDTH, type: WidthType.DXA },
    columnWidths: fitColumns(rows.map(textsOf), TEXT_WIDTH),
    rows: rows.map(toRow),
  })
}

function toBlocks(passage: Passage): (Paragraph | Table)[] {
  const { kind, tokens, table, level = 1 } = passage
  // without the paragraph Word would join two tables that follow each other
  if (table) return passage === table.rows[0] ? [toTable(table.rows), new Paragraph({})] : []
  const heading = kind === 'title' ? HEADINGS[Math.min(level, HEADINGS.length) - 1] : undefined
  return [new Paragraph({ heading, spacing: { after: PARAGRAPH_GAP }, children: toRuns(tokens) })]
}

/** A document's titles, paragraphs and tables as a Word file, without pictures or layout. */
export function toWordDocument(body: readonly Passage[]): Promise<Buffer> {
  return Packer.toBuffer(new Document({ sections: [{ children: body.flatMap(toBlocks) }] }))
}
