/*
 * Reads one open page through PDFium and keeps what it has read. Objects come first: paint order
 * and paths derive from them, and blocks combine the glyphs with the rules and strikes found in
 * the paths. These results are cached, so they show the page as it was at first use, whereas
 * glyphs, styles and the scan check are read anew on each call. The page handle must stay open as
 * long as anything may still be read.
 */
import { OBJECT_TYPE, type PageObject, pageObjects } from '../documents/pageObjects'
import { type PageFrame, readPageFrame } from '../documents/readPageFrame'
import type { CharStyle } from '../EngineBindings'
import type { Pdfium } from '../Pdfium'
import { buildBlocks } from './buildBlocks'
import { BOLD_WEIGHT, weightOf } from './fontWeight'
import type { LayoutBlock } from './PageLayout'
import { PaintedPath } from './PaintedPath'
import { type Glyph, readGlyphs } from './readGlyphs'
import { findRules, findStrikes, readImageCoverage } from './readGraphics'

const SCAN_MIN_COVERAGE = 0.7
/** A scanner may stamp a page number on its picture. */
const SCAN_MAX_CHARS = 9
const ITALIC_FLAG = 1 << 6

/** The text of one open page, laid out when it is first asked for. */
export class LayoutPage {
  readonly frame: PageFrame
  #blocks: LayoutBlock[] | undefined
  #objects: PageObject[] | undefined
  #turns: ReadonlyMap<number, number> | undefined
  #paths: PaintedPath[] | undefined

  constructor(
    private readonly pdfium: Pdfium,
    readonly page: number,
    private readonly keepInvisibleText: boolean,
  ) {
    this.frame = readPageFrame(pdfium, page)
  }

  get blocks(): LayoutBlock[] {
    const { paths } = this
    this.#blocks ??= buildBlocks(this.readGlyphs(this.keepInvisibleText), findRules(paths), findStrikes(paths))
    return this.#blocks
  }

  /** In the order in which they are painted. */
  get objects(): PageObject[] {
    this.#objects ??= [...pageObjects(this.pdfium, this.page)]
    return this.#objects
  }

  /** For the handle of each object: when it is painted. */
  get turns(): ReadonlyMap<number, number> {
    // Counts from 0 over objects of every type, so the third object painted has turn 2 even if it
    // is the first path.
    this.#turns ??= new Map(this.objects.map(({ handle }, turn) => [handle, turn]))
    return this.#turns
  }

  get paths(): PaintedPath[] {
    this.#paths ??= this.objects
      .filter(({ type }) => type === OBJECT_TYPE.path)
      .map((path) => new PaintedPath(this.pdfium, path, this.frame))
    return this.#paths
  }

  get isScanned(): boolean {
    const coverage = readImageCoverage(this.pdfium, this.objects, this.frame)
    // Invisible text is left out, so a scan with a hidden text layer still counts: at a coverage
    // of 0.8, nine visible glyphs pass and ten do not.
    return coverage >= SCAN_MIN_COVERAGE && this.readGlyphs(false).length <= SCAN_MAX_CHARS
  }

  styleOf({ source, fontSize }: { source: number; fontSize: number }): CharStyle {
    const { api, heap } = this.pdfium
    const { cell } = heap
    return this.#withTextPage((textPage) => {
      const readName = (encoding: 'utf-8' | 'gbk') =>
        heap.ask((buffer, size) => api.FPDFText_GetFontInfo(textPage, source, buffer, size, cell), encoding)
      // Chinese programs write font names in their own code page.
      const name = readName(readName('utf-8').includes('\ufffd') ? 'gbk' : 'utf-8')
      // The flags must be taken from the cell before the colour call overwrites it. An empty name
      // can mean that nothing was written there, so the flags are then ignored.
      const italic = (name !== '' && (heap.int(cell) & ITALIC_FLAG) !== 0) || /italic|oblique/i.test(name)
      const fontWeight = weightOf(name, api.FPDFText_GetFontWeight(textPage, source))
      const hasColor = api.FPDFText_GetFillColor(textPage, source, cell, cell + 4, cell + 8, cell + 12)
      const [red, green, blue] = hasColor ? heap.ints(cell, 3) : [0, 0, 0]
      // The six-letter tag of an embedded subset is cut off: ABCDEF+SimSun becomes SimSun. Sizes
      // keep two decimals.
      return {
        fontName: name.replace(/^[A-Z]{6}\+/, ''),
        fontSize: Math.round(fontSize * 100) / 100,
        fontWeight,
        bold: fontWeight >= BOLD_WEIGHT,
        italic,
        color: [red, green, blue],
      }
    })
  }

  readGlyphs(withInvisible: boolean): Glyph[] {
    const glyphs = this.#withTextPage((textPage) => readGlyphs(this.pdfium, textPage, this.frame))
    // The turn stays undefined for a glyph whose object is not among the page's objects.
    for (const glyph of glyphs) glyph.turn = this.turns.get(glyph.object)
    return withInvisible ? glyphs : glyphs.filter(({ isInvisible }) => !isInvisible)
  }

  /**
   * `use` has to finish its work before it returns, since the text page is closed right after,
   * also when it throws.
   */
  #withTextPage<T>(use: (textPage: number) => T): T {
    const { api } = this.pdfium
    const textPage = api.FPDFText_LoadPage(this.page)
    if (!textPage) throw new Error('The text of a page cannot be read')
    try {
      return use(textPage)
    } finally {
      api.FPDFText_ClosePage(textPage)
    }
  }
}
