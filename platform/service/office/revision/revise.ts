import { sumBy } from 'lodash-es'
import { alignPassages } from '../../compare/align/alignPassages'
import type { Counterparts } from '../../compare/align/Counterparts'
import type { Passage } from '../../documents/Passage'
import type { Cell, Paragraph, Row } from '../OfficeDocument'
import type { RenderedDocument } from '../renderDocument'
import type { RevisedBlock, RevisedCell, RevisedParagraph, RevisedRow, Revision } from './Revision'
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

/** The cells that a revision has begun. One over several rows begins in the first of these: a row without text is left out. */
type Begun = Set<Cell>

const isFurther = ({ coveredBy }: Cell, begun: Begun) => coveredBy !== undefined && begun.has(coveredBy)

/** Whether one row can stand for both. No tracked change tells that cells are merged otherwise. */
function areAlike(left: Row, right: Row, begun: Begun): boolean {
  if (left.cells.length !== right.cells.length) return false
  const haveOneGrid = sumBy(left.cells, 'colSpan') === sumBy(right.cells, 'colSpan')
  return left.cells.every((a, column) => {
    const b = right.cells[column]
    return isFurther(a, begun) === isFurther(b, begun) && (a.colSpan === b.colSpan || !haveOneGrid)
  })
}

/** A cell's part in one that goes over several rows, by the documents that have it. */
function mergeOf(cells: readonly Cell[], begun: Begun): RevisedCell['merge'] {
  if (cells.some((cell) => isFurther(cell, begun))) return 'continue'
  return cells.some(({ coveredBy, rowSpan }) => coveredBy || rowSpan > 1) ? 'restart' : undefined
}

function reviseRow(left: Row | undefined, right: Row | undefined, begun: Begun): RevisedRow {
  const cells = (right ?? left)?.cells.map(({ colSpan }, column) => {
    const [a, b] = [left?.cells[column], right?.cells[column]]
    const own = [a, b].filter((cell) => cell !== undefined)
    const merge = mergeOf(own, begun)
    for (const cell of own) begun.add(cell.coveredBy ?? cell)
    return { colSpan, merge, paragraphs: reviseCell(a, b) }
  })
  return { cells: cells ?? [], change: left ? (right ? undefined : 'deleted') : 'inserted' }
}

function revisePair(left: Source[], right: Source[], begun: Begun): (RevisedParagraph | RevisedRow)[] {
  if (left.every(isParagraph) && right.every(isParagraph)) return reviseParagraphs(left, right)
  const [a, b] = [left[0], right[0]]
  const isRowForRow = left.length === 1 && right.length === 1 && isRow(a) && isRow(b)
  if (isRowForRow && areAlike(a, b, begun)) return [reviseRow(a, b, begun)]
  return [
    ...left.flatMap((each) => (isRow(each) ? [reviseRow(each, undefined, begun)] : revisePair([each], [], begun))),
    ...right.flatMap((each) => (isRow(each) ? [reviseRow(undefined, each, begun)] : revisePair([], [each], begun))),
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

  /** Those of the right table, if the pair has one there. */
  const columnEdgesOf = (pair: Counterparts) =>
    tablesOf(pair)
      .map((table) => (right.tables.get(table) ?? left.tables.get(table))?.columnEdges)
      .at(-1)

  function reviseZone(zone: 'page_header' | 'body' | 'page_footer'): RevisedBlock[] {
    const blocks: RevisedBlock[] = []
    const begun: Begun = new Set()
    const pairs = alignPassages(left[zone], right[zone])
    for (const [position, pair] of pairs.entries()) {
      const sources = [sourcesOf(pair.left, left), sourcesOf(pair.right, right)] as const
      for (const [index, revised] of revisePair(...sources, begun).entries()) {
        const last = blocks.at(-1)
        if ('runs' in revised) blocks.push(revised)
        else if (last && 'rows' in last && (index > 0 || goesOn(pairs[position - 1], pair))) last.rows.push(revised)
        else blocks.push({ rows: [revised], columnEdges: columnEdgesOf(pair) })
      }
    }
    return blocks
  }

  return { headers: reviseZone('page_header'), body: reviseZone('body'), footers: reviseZone('page_footer') }
}
