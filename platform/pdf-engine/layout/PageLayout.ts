/** Left, top, right, bottom in points of the unrotated page, origin at the top left of its visible box. */
export type Box = [x1: number, y1: number, x2: number, y2: number]

/** Quarter turns, clockwise, of the writing direction on the unrotated page: 0 runs right, 1 down, 2 left, 3 up. */
export type Direction = 0 | 1 | 2 | 3

/** The looks that change what a text says. */
export type CharLook = 'struck' | 'raised' | 'lowered' | 'framed'

export interface LayoutChar {
  /** One code point. Gaps between words are spaces, whether the document stores one or not. */
  text: string
  box: Box
  /** In points as drawn. */
  fontSize: number
  direction: Direction
  /** Index in PDFium's text page; -1 for a space that stands for a gap. */
  source: number
  /** When its text was written, counted in the objects of its page. `source` is sorted from the left in each line. */
  turn?: number
  looks?: CharLook[]
  /** A digest of how it is drawn, where the document does not say what it is; `text` only stands in for it then. */
  shape?: string
  /** The name of its font, where only that tells what it shows: symbol fonts have their signs at private codes. */
  symbolFont?: string
}

export interface LayoutLine {
  box: Box
  direction: Direction
  /** The size of most of its characters. */
  fontSize: number
  /** In reading order; neither the first nor the last is a space. */
  chars: LayoutChar[]
  /** It is turned further from its `direction` than a crooked scan would be: a watermark, a label in a chart. */
  isSlanted?: boolean
}

/** A paragraph, a heading or a table cell. */
export interface LayoutBlock {
  box: Box
  lines: LayoutLine[]
}

/** Paragraphs that are read from top to bottom: a column, or the text between two tables. */
export interface LayoutFlow {
  box: Box
  blocks: LayoutBlock[]
}

interface LayoutTable {
  box: Box
  /** Its grid is drawn. Otherwise only white space makes it a table. */
  isRuled: boolean
  /** Lines part its columns, too. */
  isGrid?: boolean
  /** Each has a place for every column. A merged cell stands in its first one, and leaves the others undefined. */
  rows: (LayoutFlow | undefined)[][]
}

export type LayoutRegion = LayoutFlow | LayoutTable

/** What lines and shapes draw together. In points, as the text of the page is read, whichever way that runs. */
export interface Drawing {
  width: number
  height: number
  /** For each colour (a byte for red, green and blue) points on what is drawn in it: x, y, x, y … */
  outlines: { color: number; points: Float32Array }[]
  /** It has nothing but the lines and the shading of a table. */
  isTable?: boolean
}

export interface LayoutPicture {
  box: Box
  /** When it was painted, as `LayoutChar` has it. */
  turn?: number
  /** Tells what it shows, whatever its size and place. */
  hash: string
  /** Its shapes, where it is no image. Two drawings that look alike may differ a little, and so have other hashes. */
  drawing?: Drawing
}

export interface PageLayout {
  /** The size of the unrotated page, in points. */
  width: number
  height: number
  /** The page's own rotation in degrees. */
  rotation: number
  /** A picture of a page, with next to no visible text. */
  isScanned: boolean
  /** In reading order. */
  blocks: LayoutBlock[]
  /** The level and upright straight lines, as boxes without thickness. */
  rules: Box[]
  pictures: LayoutPicture[]
  /** When its bold text was written, as `LayoutChar` has it. */
  boldTurns: ReadonlySet<number>
}
