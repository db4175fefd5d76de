import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import type { PageBox, Token } from './Token'

export interface Cell {
  tokens: Token[]
  /** In a PDF: the rectangle that it fills. */
  frame?: PageBox
  /** In a document that is shown as HTML: its node. */
  node?: number
  /** In a Word document: cells of a row for which this is the same have their texts at one height, however high the row is. */
  height?: string
  /** In a Word document: how its text is aligned, if the file tells. */
  align?: 'center' | 'right' | 'justify'
  /** In a Word document: it goes over several rows. */
  isTall?: boolean
  /** The nodes of the tables inside it. */
  tables?: readonly number[]
  /**
   * What a reader sees in a place without text: the text of a merged cell that reaches to it, or nothing.
   * Undefined where the table's lines don't tell.
   */
  shown?: Token[]
  /** In a Word document beside a print: no line parts this place from a text in its row. */
  isOpen?: boolean
  /** It is only the rest of a merged cell to its left, as far as the table's lines tell, or too narrow for text. */
  isRest?: boolean
}

/** Shapes whose places a Word document states against each other, but not where they stand on a page. */
export interface Diagram {
  /** The places of all of them, also of those without text, in points. */
  shapes: Box[]
  /** It stands in the middle of the page or the column, or at an edge, whatever else does. */
  isCentered?: boolean
  /** How much wider and higher the shapes are if they fill the room that they have. Some programs print them so. */
  stretch?: readonly [number, number]
}

/** Where a text stands in a diagram. */
export interface ShapePlace {
  diagram: Diagram
  box: Box
}

/** Which of a row's cells. */
export interface CellPlace {
  index: number
  of: number
}

export interface Table {
  rows: Passage[]
  /** In a document that is shown as HTML: the cells that it stands in, the outermost first. */
  within?: readonly CellPlace[]
  /** In a document that is shown as HTML: its node. */
  node?: number
  /** In a PDF: only white space makes it a table. */
  isSpaced?: boolean
  /** In a PDF: lines part its rows and columns. */
  isGrid?: boolean
}

/** The unit in which two documents are aligned: a paragraph, a title, a line of the contents, or a table's row. */
export interface Passage {
  kind: 'paragraph' | 'title' | 'contents' | 'row'
  /** Never empty, but in a row. */
  tokens: Token[]
  /** How many tokens at its start only number it: "第三条", "2.1", "（一）". */
  numbering: number
  /** The level of a title; 1 is the top. */
  level?: number
  /**
   * The cells of a row: one for each column. A merged cell stands in its first column; the places that it covers have
   * neither tokens nor frame nor node. `tokens` holds the same tokens in a line.
   */
  cells?: Cell[]
  /** The table that a row stands in. */
  table?: Table
  /** In a Word document: a row that stands at the top of each page to which its table goes on. */
  isRepeated?: boolean
  /** In a document that is shown as HTML: its node. */
  node?: number
  /** In a Word document: the shape that it stands in. */
  place?: ShapePlace
  /** In a Word document: from where to where the text box around it goes down its page, in points from the top, if known. */
  heights?: readonly [top: number, bottom: number]
  /** A footnote, or a Word document's endnote. */
  isNote?: boolean
  /** Passages are aligned only with those of the same section, such as a workbook's sheet; the lowest comes first. */
  section?: number
}

/** The place beside a merged cell, in a further column of those that it goes over. */
export function restOf({ node, tokens, shown, isOpen }: Cell): Cell {
  return { node, tokens: [], isRest: true, shown: tokens.length > 0 ? tokens : shown, isOpen }
}

export const tokensOf = (passages: readonly Pick<Passage, 'tokens'>[]) => passages.flatMap(({ tokens }) => tokens)

/** Makes a row and puts it at the end of its table. */
export function addRow(table: Table, cells: Cell[]): Passage {
  for (const { tokens } of cells) if (tokens.length > 0) tokens[0].spaceBefore = true
  const row: Passage = { kind: 'row', tokens: tokensOf(cells), numbering: 0, cells, table }
  table.rows.push(row)
  return row
}
