import type { Passage, ShapePlace } from '../documents/Passage'
import type { RunningZone } from '../documents/ReadDocument'
import type { PageCounting, PageField, TextsByPage } from '../documents/WordSection'

/** How a stretch of text is set. Striking, raising, lowering and hiding change what it says; the rest only shows. */
export interface TextFormat {
  isBold?: boolean
  isItalic?: boolean
  isUnderlined?: boolean
  isStruck?: boolean
  isHidden?: boolean
  /** Printed as capitals, whatever was typed. */
  isSmallCapitals?: boolean
  script?: 'raised' | 'lowered'
  /** In half-points. */
  size?: number
}

export interface OfficePicture {
  type: string
  bytes: Uint8Array
  /** In CSS pixels. */
  width?: number
  /** The shares of its width and height that are cut off: left, top, right, bottom. */
  cutOff?: readonly number[]
  /** It is shown in other colours than it has, or only brighter or paler, as a watermark is. */
  recoloring?: 'tinted' | 'faded'
}

/** Something without text: a picture, a chart, an embedded object or document. */
export interface OfficeObject {
  /** The hash of its bytes, or of a linked file's address. */
  hash: string
  /** Only for a picture that a browser can show. */
  picture?: OfficePicture
  /** It has its own place on the page, wherever it stands in the text. */
  isFloating?: boolean
}

export interface Run {
  /** The text, in which a line feed breaks the line. An object has its label here. */
  text: string
  format: TextFormat
  object?: OfficeObject
  /** What it is compared by, as one token, where the same thing can be written in several ways. */
  key?: string
  /** It has a different text on every page, so it is shown but not compared. */
  pageField?: PageField
}

export interface Paragraph {
  kind: 'paragraph'
  runs: Run[]
  /** How many characters at its start are an automatic number or a bullet. */
  numberLength?: number
  /** The level of a heading; 1 is the top. */
  level?: number
  /** A line of the table of contents, a text box's paragraph, a footnote's or an endnote's. */
  role?: 'contents' | 'box' | 'note'
  /** The shape that it stands in. */
  place?: ShapePlace
  /** It stands in a text box that keeps its place on the page, whatever paragraph it is tied to. */
  isFloating?: boolean
  /** From where to where that box goes down its page, in points from the top, if the file tells. */
  heights?: Passage['heights']
  align?: 'center' | 'right' | 'justify'
  /** In points. */
  indent?: { left: number; firstLine: number }
  /** Where its tabs lead, in points from the left, and the sign that they draw on the way. */
  tabStops?: { place: number; filler?: string }[]
}

export interface Cell {
  blocks: Block[]
  colSpan: number
  rowSpan: number
  /** Cells of a row for which this is the same have their texts at one height. Undefined where that isn't known. */
  height?: string
  /** The merged cell that lies over it. It is not shown, but keeps the cells after it in their columns. */
  coveredBy?: Cell
  /** Where a text stands from which its file has no line part it: a print may show both as one. */
  openTo?: 'own row' | 'other rows'
}

/** A row's number or a column's letter, which is shown but not compared. */
export interface Heading {
  label: string
  isHidden?: boolean
}

export interface Row {
  cells: Cell[]
  /** Each page to which its table goes on begins with it, too. */
  isRepeated?: boolean
  heading?: Heading
}

export interface Table {
  kind: 'table'
  rows: Row[]
  /** Only for a Word table: where the columns begin that its cells count in, and where the last one ends, in points. */
  columnEdges?: number[]
  /** Only for a workbook's table. Widths are in CSS pixels. */
  sheet?: { name: string; columns: (Heading & { width: number })[] }
}

export type Block = Paragraph | Table

/** A section of a Word document, with the headers and footers that its pages show. */
export interface Section extends Record<RunningZone, TextsByPage<Block[]>> {
  /** How many blocks of the body it has. */
  length: number
  counting: PageCounting
}

/** A Word document as it was read: the same blocks are shown and compared. */
export interface OfficeDocument {
  /** Each header once, in the order of the sections, and so are the footers. */
  headers: Block[]
  /** With the notes behind the text of the last section. */
  body: Block[]
  footers: Block[]
  sections: Section[]
}

export const plainRun = (text: string): Run => ({ text, format: {} })

/** All runs of a block or a row, also those of the tables inside it. */
export function runsOf(block: Block | Row): Run[] {
  if ('runs' in block) return block.runs
  return 'cells' in block ? block.cells.flatMap(({ blocks }) => blocks.flatMap(runsOf)) : block.rows.flatMap(runsOf)
}

export const runsText = (runs: readonly Run[]) => runs.map(({ text }) => text).join('')
