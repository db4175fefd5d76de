import type { PageLayout } from './layout/PageLayout'
import type { PictureLooks } from './layout/whole-page/PictureLook'
import type { Pixels } from './layout/whole-page/Pixels'

/**
 * The operations of the engine.
 *
 * Objects are numeric handles, 0 meaning failure. A `…Cell` is memory of the caller into which the engine writes
 * (32-bit unless said otherwise). A returned address is the caller's to free unless said otherwise. Layout
 * geometry is in points of the unrotated page, origin at the top left of its visible box.
 */
export interface EngineBindings
  extends ErrorCodes,
    DocumentOperations,
    DocumentInfoOperations,
    BookmarkOperations,
    AnnotationOperations,
    PageOperations,
    DrawOperations,
    LayoutOperations,
    TextOperations,
    WordOperations {
  /** The word dictionary that all documents of the module share; kept here by the module's user. */
  textSegment: number | undefined
}

export const ERROR_CODES = { SUCCESS: 0, UNKNOWN: 1, FILE: 2, FORMAT: 3, PASSWORD: 4, SECURITY: 5, PAGE: 6 } as const
type ErrorCodes = typeof ERROR_CODES

export interface DocumentOperations {
  /** The block must stay in place until the document is closed. */
  openFromMemory(ptr: number, size: number, password: string): number
  openLinearized(ptr: number, size: number, password: string): number
  /** The zero-ended path of a lazy file; it may be freed after the call. */
  openFile(pathPtr: number, password: string): number
  closeDocument(doc: number): void
  /** The outcome of the module's latest open. */
  getLastError(): number
  getPageCount(doc: number): number
  isLinearized(ptr: number, size: number): number
  saveDocument(doc: number, lengthCell: number, unused: boolean): number
}

export interface DocumentInfoOperations {
  /** The cells are 64-bit floats. */
  getPageSize(doc: number, index: number, widthCell: number, heightCell: number): boolean
  getPageMode(doc: number): number
  /** UTF-16LE; gives the byte count with the terminator, and only that when `buffer` is 0. */
  getPageLabel(doc: number, index: number, buffer: number, size: number): number
  /** Gives a text in the same way as `getPageLabel`. */
  getMetaText(doc: number, key: string, buffer: number, size: number): number
  getSignatureCount(doc: number): number
  getFileVersion(doc: number, versionCell: number): boolean
  getXfaCount(doc: number): number
  /** Whether its pages only stand in for a form that a reader builds on opening it, or for a package of other files. */
  isPlaceholder(doc: number): boolean
  /** JSON list of `Layer`. */
  getLayers(doc: number, lengthCell: number): number
  /** Zero-ended JSON of an `EngineValue`, or 0. */
  getIndirectObject(doc: number, objectNumber: number): number
}

export interface Layer {
  id: number
  name: string
  visible: boolean
}

export interface BookmarkOperations {
  /**
   * Records of eight 32-bit integers, depth first: index, parent, page, level, number of children, address of
   * their indexes, byte length of the title, address of the title. They go back through `freeBookmarks`.
   */
  getBookmarks(doc: number, countCell: number): number
  freeBookmarks(records: number, count: number): void
  /** Replaces the outline by a JSON list of {title, page, children}; gives the number of bookmarks made. */
  setBookmarks(doc: number, jsonPtr: number, size: number): number
}

/** Reads and replaces annotations, all in the JSON of `EngineAnnotationObjects`. */
export interface AnnotationOperations {
  getPageAnnotations(page: number, lengthCell: number): number
  getDocumentAnnotations(doc: number, lengthCell: number): number
  setDocumentAnnotations(doc: number, jsonPtr: number, size: number): boolean
  /** Has other programs print the viewer's marks. */
  addPrintFlags(doc: number): void
}

export interface PageOperations {
  loadPage(doc: number, index: number): number
  /** May come before the close of the page's text page. */
  closePage(page: number): void
  loadTextPage(page: number): number
  closeTextPage(textPage: number): void
  /** Four 32-bit floats, y up: left, top, right, bottom, counted from the box's own lower left corner. */
  getPageBox(page: number, boxCell: number): boolean
  /** As displayed, after the page's own rotation. */
  getPageWidth(page: number): number
  getPageHeight(page: number): number
  /** Quarter turns, 0 to 3. */
  getPageRotationCode(page: number): number
  /** Degrees. */
  getPageRotation(page: number): number
  /** The cells are 64-bit floats in PDF space, y up. */
  getCharBox(textPage: number, index: number, left: number, right: number, bottom: number, top: number): boolean
  /** PDF space, y up; UTF-16LE. Gives the number of code units, and only that when `buffer` is 0. */
  getBoundedText(
    textPage: number,
    left: number,
    top: number,
    right: number,
    bottom: number,
    buffer: number,
    size: number,
  ): number
}

/**
 * Images are RGBA, rows from the top; `rotationCode` counts quarter turns on top of the page's own. On the screen the
 * viewer draws most kinds of annotation itself, so only an image `forPaper` has them all.
 */
export interface DrawOperations {
  drawPage(
    page: number,
    width: number,
    height: number,
    rotationCode: number,
    watermark: number,
    out: number,
    forPaper?: boolean,
  ): void
  drawPageWithLayers(
    doc: number,
    index: number,
    width: number,
    height: number,
    rotationCode: number,
    layersPtr: number,
    layersSize: number,
    watermark: number,
    out: number,
    forPaper?: boolean,
  ): void
  /** Gives a value for `colorToJson`. */
  getColorAtPoint(page: number, x: number, y: number): number
  /** Zero-ended JSON {color: [r, g, b]}, or 0. */
  colorToJson(value: number): number
}

export interface LayoutOperations {
  /** Only the last of the settings has a meaning to this engine. */
  openLayoutDocument(
    doc: number,
    ...settings: [number, boolean, boolean, number, boolean, boolean, boolean, boolean, keepInvisibleText: boolean]
  ): number
  closeLayoutDocument(layoutDoc: number): void
  /** Counted: an index gives the same handle until its last close. */
  loadLayoutPage(layoutDoc: number, index: number): number
  closeLayoutPage(layoutDoc: number, index: number): void
  /** Blocks are four 64-bit floats each: left, top, right, bottom. */
  loadLayoutTextPage(
    layoutPage: number,
    blocksPtr: number,
    blockCount: number,
    pageBlocksPtr: number,
    pageBlockCount: number,
    rough: boolean,
  ): number
  closeLayoutTextPage(layoutTextPage: number): void
  getRoughBlockSource(layoutDoc: number): number
  /** The cell gets the number of floats. */
  getRoughBlocks(layoutPage: number, countCell: number, source: number): number
  /** UTF-8 text that stays with the engine. */
  getRectText(layoutPage: number, x1: number, y1: number, x2: number, y2: number, lengthCell: number): number
  isScannedPage(layoutPage: number): boolean
  /**
   * All that a page shows, as plain values; nothing when it cannot be loaded. It changes the page's objects while
   * reading them, so the page must not be open elsewhere.
   */
  readWholePage(doc: number, index: number, options: WholePageOptions): PageLayout | undefined
  /** What a PNG or a JPEG file shows, on white. Nothing for any other, nor for one that cannot be decoded. */
  readPictureFile(bytes: Uint8Array): Pixels | undefined
  /** Gives back what `readWholePage` keeps from page to page. Due before the document is closed. */
  releaseFonts(fonts: WholePageOptions['namelessFonts']): void
}

export interface WholePageOptions {
  keepInvisibleText: boolean
  digest(bytes: Uint8Array): string
  /** The hashes of pictures that were decoded for earlier pages, by the digest of their stored bytes. */
  knownPictures: Map<string, string>
  /**
   * Takes what each picture looks like, by its hash, where the document is compared with one that states its pictures and
   * tables. Tables that may be drawings are told apart from what is drawn in them then.
   */
  looks?: PictureLooks
  /** What stands in for each character that the document does not name, by its shape. */
  standIns: Map<string, string>
  /** The fonts with unnamed characters by their handles, for `releaseFonts`. */
  namelessFonts: Map<number, NamelessFont>
}

/** A font with glyphs of which the document does not say what characters they are. */
export interface NamelessFont {
  /** A text object in this font. While it lives, the font does too, and its handle is given to no other. */
  text: number
  /** What was drawn for each number. */
  shapes: Map<number, string | undefined>
}

/** Questions to a layout text page. A `pairCell` is two 32-bit integers; ranges are half-open. */
export interface TextOperations {
  getCharCount(text: number): number
  /** Writes zero-ended UTF-8 into 4 × (count + 1) bytes. */
  getText(text: number, index: number, count: number, unused: boolean, out: number, withNewline: boolean): void
  /** Writes four 64-bit floats a character; gives the number of boxes. */
  getTextRects(text: number, index: number, count: number, out: number): number
  getCharRects(text: number, index: number, count: number, out: number): number
  getNearPoint(text: number, x: number, y: number, xTolerance: number, yTolerance: number, pairCell: number): void
  /** The first and the last character inside the rectangle. */
  getRectRange(text: number, pairCell: number, x1: number, y1: number, x2: number, y2: number): void
  /** 32-bit indexes, one for each line above (-1) or below (1), nearest first. */
  getNeighbors(text: number, start: number, direction: number, countCell: number): number
  getSentenceRange(text: number, start: number, pairCell: number): void
  getBlockRange(text: number, start: number, pairCell: number): void
  getWordRange(text: number, dictionary: number, start: number, reach: number, unused: number, pairCell: number): void
  /** Zero-ended JSON of a `CharStyle`, or 0. */
  getCharStyle(layoutDoc: number, text: number, index: number): number
}

export interface CharStyle {
  fontName: string
  /** In points. */
  fontSize: number
  fontWeight: number
  bold: boolean
  italic: boolean
  color: [red: number, green: number, blue: number]
}

export interface WordOperations {
  /** Zero-ended UTF-8, a word at the start of each line; it may be freed after the call. */
  loadWordDictionary(textPtr: number): number
  freeWordDictionary(dictionary: number): void
  /** The words separated by single spaces; with dictionary 0 the text unchanged. */
  segmentText(dictionary: number, textPtr: number, size: number, lengthCell: number): number
  /** Counts the sentences of zero-ended UTF-8. */
  countSentences(textPtr: number): number
}
