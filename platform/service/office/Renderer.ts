import { clamp, escape as escapeHtml, round, sortBy, sumBy } from 'lodash-es'
import { classifyPassage } from '../documents/classifyPassage'
import { joinColumns } from '../documents/joinColumns'
import {
  addRow,
  type CellPlace,
  type Cell as ComparedCell,
  type Table as ComparedTable,
  type Passage,
  restOf,
} from '../documents/Passage'
import type { Token } from '../documents/Token'
import { tokenizeNode } from '../documents/tokenize'
import type { Block, Cell, Heading, Paragraph, Row, Run, Table } from './OfficeDocument'
import { createRunsHtml } from './runsHtml'
import { sizeOfMost } from './sizeOfMost'
import { toTextRun } from './toTextRun'

/** The largest indent, in points. A pane is half as wide as the page that the indents were meant for. */
const MOST_INDENT = 72
/** How much larger than most of the text a paragraph is shown at most, for the same reason. */
const MOST_ENLARGED = 1.5
/** The width of the column with the row numbers, in CSS pixels. */
const HEADING_WIDTH = 48
/** How many rows of a long table are in one group. */
const GROUP_SIZE = 50

/** `textSize` is that of most of the text. Without it every paragraph is as large, as the narrow cells of tables need it. */
function styleOf({ align, indent, runs }: Paragraph, textSize?: number): string {
  const left = clamp(indent?.left ?? 0, 0, MOST_INDENT)
  const firstLine = clamp(indent?.firstLine ?? 0, -left, MOST_INDENT)
  const size = textSize ? clamp((sizeOfMost(runs) ?? textSize) / textSize, 1, MOST_ENLARGED) : 1
  const style = [
    align && `text-align:${align}`,
    left && `margin-left:${left}pt`,
    firstLine && `text-indent:${firstLine}pt`,
    size > 1 && `font-size:${round(size, 2)}em`,
  ]
  return style.some(Boolean) ? ` style="${style.filter(Boolean).join(';')}"` : ''
}

const headingHtml = ({ label, isHidden }: Heading) =>
  `<th>${escapeHtml(label)}${isHidden ? '<small>隐藏</small>' : ''}</th>`

/** The columns of a Word table in their proportions. What needs more room takes it. */
function columnShares(edges: readonly number[] = []): string {
  const total = edges.at(-1)
  if (!total) return ''
  const shares = edges.slice(1).map((end, column) => round((100 * (end - edges[column])) / total, 1))
  return `<colgroup>${shares.map((share) => `<col style="width:${share}%">`).join('')}</colgroup>`
}

function tableStart(node: number, { sheet, columnEdges }: Table): string {
  if (!sheet) return `<table data-zqdid="${node}">${columnShares(columnEdges)}`
  const { name, columns } = sheet
  const widths = [{ width: HEADING_WIDTH }, ...columns]
  return (
    `<table data-zqdid="${node}" data-zqd-sheetname="${escapeHtml(name)}" style="width:${sumBy(widths, 'width')}px">` +
    `<colgroup>${widths.map(({ width }) => `<col style="width:${width}px">`).join('')}</colgroup>` +
    `<thead><tr><th></th>${columns.map(headingHtml).join('')}</tr></thead>`
  )
}

/** Groups the rows of a table: the client restyles all siblings of a marked one. No merged cell crosses groups. */
function groupRows(rows: readonly Row[]): Row[][] {
  const groups: Row[][] = []
  let mergedUntil = 0
  for (const [index, row] of rows.entries()) {
    const group = groups.at(-1)
    if (group && (group.length < GROUP_SIZE || index < mergedUntil)) group.push(row)
    else groups.push([row])
    mergedUntil = row.cells.reduce((until, { rowSpan }) => Math.max(until, index + rowSpan), mergedUntil)
  }
  return groups
}

/** Where the cells of a Word table begin, in columns of its grid. A workbook's row has a cell for each column anyway. */
function columnsOf({ rows, sheet }: Table): number[] {
  const starts = new Set<number>()
  for (const { cells } of sheet ? [] : rows) {
    let column = 0
    for (const { colSpan } of cells) {
      starts.add(column)
      column += colSpan
    }
  }
  return sortBy([...starts])
}

function toPassage({ level, role, numberLength = 0, place }: Paragraph, tokens: Token[], node: number): Passage {
  if (role === 'contents') return { kind: 'contents', tokens, numbering: 0, node }
  const passage = classifyPassage(tokens, level !== undefined)
  const numbering = passage.numbering || tokens.filter((token) => (token.node?.to ?? 0) <= numberLength).length
  return { ...passage, numbering, level, place, node, isNote: role === 'note' }
}

/**
 * Writes the blocks of one document as HTML and gives the passages for them in the same walk, so that what is compared
 * is what is shown. Nodes are numbered in document order.
 */
export class Renderer {
  /** What each passage was made from, and each table. */
  readonly sources = new Map<Passage, Paragraph | Row>()
  readonly tables = new Map<ComparedTable, Table>()
  readonly #html: string[]
  readonly #runsHtml = createRunsHtml()
  readonly #merged = new Map<Cell, ComparedCell>()
  #lastNode = 0

  /**
   * `textSize` is the size in which most of the text is set, if the document tells sizes. `toCompared` gives the runs as
   * they are compared. Beside a print only drawn lines tell a blank cell from a merged one.
   */
  constructor(
    styles: string,
    private readonly textSize?: number,
    private readonly toCompared = (runs: readonly Run[]) => runs,
    private readonly isBesidePrint = false,
  ) {
    this.#html = [`<style>${styles}</style>`]
  }

  get html(): string {
    return this.#html.join('')
  }

  /** Writes blocks, each inside an element of its own: showing only the differences shows a node's siblings too. */
  blocks(blocks: readonly Block[]): Passage[] {
    return blocks.flatMap((block) =>
      this.#within('<div>', '</div>', () => (block.kind === 'table' ? this.table(block) : this.#passage(block))),
    )
  }

  margin(zone: 'header' | 'footer', blocks: readonly Block[]): Passage[] {
    if (blocks.length === 0) return []
    return this.#within(`<div class="office-${zone}" data-zqdid="${++this.#lastNode}">`, '</div>', () =>
      this.blocks(blocks),
    )
  }

  /** Writes a table and gives its rows that have content. Those of a table inside a cell follow the cell's row. */
  table(table: Table, within: readonly CellPlace[] = []): Passage[] {
    const compared: ComparedTable = { rows: [], node: ++this.#lastNode, within }
    this.tables.set(compared, table)
    const columns = columnsOf(table)
    const passages = this.#within(tableStart(this.#lastNode, table), '</table>', () =>
      groupRows(table.rows).flatMap((rows) =>
        this.#within('<tbody>', '</tbody>', () => rows.flatMap((row) => this.#row(row, columns, compared))),
      ),
    )
    joinColumns(
      compared,
      columns.map((column) => table.columnEdges?.[column]),
    )
    return passages
  }

  #within<Result>(open: string, close: string, write: () => Result): Result {
    this.#html.push(open)
    const result = write()
    this.#html.push(close)
    return result
  }

  #text({ runs }: Paragraph, node: number): Token[] {
    this.#html.push(this.#runsHtml(runs))
    return tokenizeNode(node, this.toCompared(runs).map(toTextRun))
  }

  #paragraph(paragraph: Paragraph, textSize?: number): Token[] {
    const { level, role } = paragraph
    const [node, tag] = [++this.#lastNode, level ? `h${Math.min(level, 6)}` : 'p']
    const open = `<${tag} data-zqdid="${node}"${role ? ` class="office-${role}"` : ''}${styleOf(paragraph, textSize)}>`
    return this.#within(open, `</${tag}>`, () => this.#text(paragraph, node))
  }

  #passage(paragraph: Paragraph): Passage[] {
    const tokens = this.#paragraph(paragraph, this.textSize)
    if (tokens.length === 0) return []
    const passage = toPassage(paragraph, tokens, this.#lastNode)
    this.sources.set(passage, paragraph)
    return [passage]
  }

  #row(row: Row, columns: readonly number[], table: ComparedTable): Passage[] {
    const node = ++this.#lastNode
    const nested: Passage[][] = []
    const open = `<tr data-zqdid="${node}">${row.heading ? headingHtml(row.heading) : ''}`
    let end = 0
    const cells = this.#within(open, '</tr>', () =>
      row.cells.flatMap((cell, index) => {
        const within = [...(table.within ?? []), { index, of: row.cells.length }]
        const [start, compared] = [end, this.#cell(cell, within, nested)]
        end += cell.colSpan
        const further = columns.filter((column) => column > start && column < end)
        return [compared, ...further.map(() => restOf(compared))]
      }),
    )
    if (cells.every(({ tokens }) => tokens.length === 0)) return nested.flat()
    const passage = Object.assign(addRow(table, cells), { node, isRepeated: row.isRepeated })
    this.sources.set(passage, row)
    return [passage, ...nested.flat()]
  }

  #cell(cell: Cell, within: readonly CellPlace[], nested: Passage[][]): ComparedCell {
    const { blocks, colSpan, rowSpan, height, coveredBy } = cell
    if (coveredBy) {
      const merged = this.#merged.get(coveredBy)
      const shown = merged?.tokens.length ? merged.tokens : merged?.shown
      return { tokens: [], node: merged?.node, shown, isOpen: merged?.isOpen }
    }
    const node = ++this.#lastNode

    const only = blocks.length === 1 && blocks[0].kind === 'paragraph' ? blocks[0] : undefined
    const spans = (colSpan > 1 ? ` colspan="${colSpan}"` : '') + (rowSpan > 1 ? ` rowspan="${rowSpan}"` : '')
    const style = only ? styleOf({ ...only, indent: undefined }) : ''
    const tables: number[] = []
    const tokens = this.#within(`<td data-zqdid="${node}"${spans}${style}>`, '</td>', () => {
      if (only) return this.#text(only, node)
      return blocks.flatMap((block) => {
        if (block.kind === 'paragraph') return this.#paragraph(block)
        tables.push(this.#lastNode + 1)
        nested.push(this.table(block, within))
        return []
      })
    })
    const openTo = this.isBesidePrint ? cell.openTo : undefined
    const shown = tokens.length === 0 && openTo !== 'other rows' ? [] : undefined
    const isOpen = openTo === 'own row'
    const compared = { tokens, node, height, align: only?.align, isTall: rowSpan > 1, tables, shown, isOpen }
    if (colSpan * rowSpan > 1) this.#merged.set(cell, compared)
    return compared
  }
}
