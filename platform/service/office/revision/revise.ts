import { alignPassages } from '../../compare/align/alignPassages'
import type { Counterparts } from '../../compare/align/Counterparts'
import type { Passage } from '../../documents/Passage'
import type { Cell, Paragraph, Row } from '../OfficeDocument'
import type { RenderedDocument } from '../renderDocument'
import type { RevisedBlock, RevisedParagraph, RevisedRow, Revision } from './Revision'
import { reviseParagraphs } from './reviseParagraphs'

type Source = Paragraph | Row

const isRow = (source: Source): source is Row => 'cells' in source
const isParagraph = (source: Source): source is Paragraph => !isRow(source)

/** A cell's paragraphs up to the first table inside it, from there to the next one, and so on. */
function partAtTables(cell: Cell | undefined): Paragraph[][] {
  const parts: Paragraph[][] = cell ? [[]] : []
  for (const block of cell?.blocks ?? []) {
    if (block.kind === 'table') parts.push([])
    else parts.at(-1)?.push(block)
  }
  return parts
}

/** The text of one cell. The tables inside it are given after the row. */
function reviseCell(left: Cell | undefined, right: Cell | undefined): RevisedParagraph[] {
  const [a, b] = [left, right].map(partAtTables)
  const revised =
    a.length === b.length
      ? a.flatMap((paragraphs, part) => reviseParagraphs(paragraphs, b[part]))
      : reviseParagraphs(a.flat(), b.flat())
  // even an empty cell has a paragraph
  return revised.length > 0 ? revised : [{ runs: [] }]
}

function reviseRow(left: Row | undefined, right: Row | undefined): RevisedRow {
  const cells = (right ?? left)?.cells.map(({ colSpan }, column) => ({
    colSpan,
    paragraphs: reviseCell(left?.cells[column], right?.cells[column]),
  }))
  return { cells: cells ?? [], change: left ? (right ? undefined : 'deleted') : 'inserted' }
}

function revisePair(left: Source[], right: Source[]): (RevisedParagraph | RevisedRow)[] {
  if (left.every(isParagraph) && right.every(isParagraph)) return reviseParagraphs(left, right)
  const [a, b] = [left[0], right[0]]
  const isRowForRow = left.length === 1 && right.length === 1 && isRow(a) && isRow(b)
  if (isRowForRow && a.cells.length === b.cells.length) return [reviseRow(a, b)]
  return [
    ...left.flatMap((source) => (isRow(source) ? [reviseRow(source, undefined)] : revisePair([source], []))),
    ...right.flatMap((source) => (isRow(source) ? [reviseRow(undefined, source)] : revisePair([], [source]))),
  ]
}

const tablesOf = ({ left, right }: Counterparts) => [...left, ...right].flatMap(({ table }) => table ?? [])

/** Whether the rows of a pair belong to the same table as those of the pair before it. */
function goesOn(before: Counterparts | undefined, pair: Counterparts): boolean {
  if (before && tablesOf(pair).some((table) => tablesOf(before).includes(table))) return true
  // a row that only one side has goes on too, unless its own table begins with it
  const [row, ...others] = [...pair.left, ...pair.right]
  return others.length === 0 && row.table?.rows[0] !== row
}

/** Two Word documents as one with tracked changes. It holds every difference, also those that the options leave out. */
export function revise(left: RenderedDocument, right: RenderedDocument): Revision {
  const sourcesOf = (passages: Passage[], { sources }: RenderedDocument) =>
    passages.flatMap((each) => sources.get(each) ?? [])

  function reviseZone(zone: 'page_header' | 'body' | 'page_footer'): RevisedBlock[] {
    const blocks: RevisedBlock[] = []
    const pairs = alignPassages(left[zone], right[zone])
    for (const [position, pair] of pairs.entries()) {
      for (const [index, revised] of revisePair(sourcesOf(pair.left, left), sourcesOf(pair.right, right)).entries()) {
        const last = blocks.at(-1)
        if ('runs' in revised) blocks.push(revised)
        else if (last && 'rows' in last && (index > 0 || goesOn(pairs[position - 1], pair))) last.rows.push(revised)
        else blocks.push({ rows: [revised] })
      }
    }
    return blocks
  }

  return { headers: reviseZone('page_header'), body: reviseZone('body'), footers: reviseZone('page_footer') }
}
